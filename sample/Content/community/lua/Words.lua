-- The texts of the panel in its languages.

return {
  en = {
    title = 'Willowmere Notice Board',
    hello = 'Good to see you, %s!',
    share = 'Share',
    shared = 'Copied. You can paste it into any program.',
    none = 'Take a photo in the game, and it will appear here.',
    film = 'An evening in the valley',
    large = 'Full screen',
    close = 'Back to the game',
  },
  de = {
    title = 'Schwarzes Brett',
    hello = 'Schön, dich zu sehen, %s!',
    share = 'Teilen',
    shared = 'Kopiert. Du kannst es in jedes Programm einfügen.',
    none = 'Mach im Spiel ein Foto, dann hängt es hier.',
    film = 'Ein Abend im Tal',
    large = 'Vollbild',
    close = 'Zurück ins Spiel',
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
