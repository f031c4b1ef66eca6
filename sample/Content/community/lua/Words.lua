-- The texts of the panel in its languages.

return {
  en = {
    title = 'Willowmere Notice Board',
    hello = 'Good to see you, %s!',
    share = 'Share',
    shared = 'Copied. You can paste it into any program.',
    noPhoto = 'Take a photo in the game, and it will appear here.',
    playVideo = 'An evening in the valley',
    fullScreen = 'Full screen',
    close = 'Back to the game',
  },
  de = {
    title = 'Schwarzes Brett',
    hello = 'Schön, dich zu sehen, %s!',
    share = 'Teilen',
    shared = 'Kopiert. Du kannst es in jedes Programm einfügen.',
    noPhoto = 'Mach im Spiel ein Foto, dann hängt es hier.',
    playVideo = 'Ein Abend im Tal',
    fullScreen = 'Vollbild',
    close = 'Zurück ins Spiel',
  },
  ['zh-cn'] = {
    title = 'Willowmere 布告板',
    hello = '很高兴见到你，%s！',
    share = '给大家看看',
    shared = '现在可以粘贴到任何程序里。',
    noPhoto = '给世界拍张照片，它就会挂在这里。',
    playVideo = '山谷的傍晚',
    fullScreen = '全屏观看',
    close = '回到世界',
  },
}
