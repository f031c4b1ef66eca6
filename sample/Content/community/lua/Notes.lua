-- The notes on the board, newest first, in the languages of the panel. Tags stand for the images in "emoji".

local function picture(number) return ('<quad name=%d size=24 width=1/>'):format(number) end

local smile <const>, laugh <const>, wink <const>, heart <const>, sprout <const>, loaf <const> =
  picture(1), picture(2), picture(3), picture(4), picture(5), picture(6)

return {
  {
    by = { en = 'The baker of Willowmere', de = 'Die Bäckerin von Willowmere', ['zh-cn'] = 'Willowmere 的面包师' },
    text = {
      en = 'Fresh bread every morning ' .. loaf .. " Bring berries and I'll bake them in " .. smile,
      de = 'Jeden Morgen frisches Brot ' .. loaf .. ' Bring Beeren mit, ich backe sie hinein ' .. smile,
      ['zh-cn'] = '每天早晨都有新鲜面包' .. loaf .. '带浆果来，我就烤进去' .. smile,
    },
  },
  {
    by = { en = 'Old Hobb', de = 'Der alte Hobb', ['zh-cn'] = '老霍布' },
    text = {
      en = 'Going into the woods at night? Take a torch.\nAnd a friend ' .. wink,
      de = 'Nachts in den Wald? Nimm eine Fackel mit.\nUnd einen Freund ' .. wink,
      ['zh-cn'] = '夜里进森林的人：带上火把。\n再带上一位朋友' .. wink,
    },
  },
  {
    by = { en = 'The gardeners', de = 'Die Gärtner', ['zh-cn'] = '园丁们' },
    text = {
      en = 'Our first carrots are up ' .. sprout .. sprout .. ' Thank you for the water ' .. heart,
      de = 'Unsere ersten Möhren sind da ' .. sprout .. sprout .. ' Danke fürs Gießen ' .. heart,
      ['zh-cn'] = '我们的第一批胡萝卜发芽了' .. sprout .. sprout .. '谢谢你们浇水' .. heart,
    },
  },
  {
    by = { en = 'Emberfen', de = 'Emberfen', ['zh-cn'] = '余烬沼' },
    text = {
      en = 'A capcroak ate our mailbox ' .. laugh .. ' If you are missing a reply, please write again.',
      de = 'Eine Kappenkröte hat unseren Briefkasten gefressen ' .. laugh .. ' Fehlt dir eine Antwort, schreib uns noch einmal.',
      ['zh-cn'] = '蘑菇蛙吃了我们的信箱' .. laugh .. '没收到信的话，请再写一封。',
    },
  },
}
