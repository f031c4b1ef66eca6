-- The panel's own texts, in the languages that it speaks.

return {
  en = {
    title = 'The board of Willowmere',
    hello = 'Good to see you, %s!',
    share = 'Show it around',
    shared = 'Now it can be pasted into any program.',
    none = 'Take a picture of the world, and it hangs here.',
    film = 'An evening in the valley',
    large = 'On the whole screen',
    close = 'Back to the world',
  },
  de = {
    title = 'Das Brett von Willowmere',
    hello = 'Schön, dich zu sehen, %s!',
    share = 'Herumzeigen',
    shared = 'Jetzt lässt es sich in jedes Programm einfügen.',
    none = 'Mach ein Bild von der Welt, dann hängt es hier.',
    film = 'Ein Abend im Tal',
    large = 'Auf dem ganzen Bildschirm',
    close = 'Zurück in die Welt',
  },
  ['zh-cn'] = {
    title = 'Willowmere 布告板',
    hello = '很高兴见到你，%s！',
    share = '给大家看看',
    shared = '现在可以粘贴到任何程序里。',
    none = '给世界拍张照片，它就会挂在这里。',
    film = '山谷的傍晚',
    large = '全屏观看',
    close = '回到世界',
  },
}
