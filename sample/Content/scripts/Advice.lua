-- What the valley's guide answers to a question in the player's own words. Each language has the words that belong to a topic
-- ("npc.words.…") and the answer ("npc.answer.…"). Questions about items are answered from the recipes.

local Crafting = require 'Crafting'
local Text = require 'Text'

local Advice = {
  -- The topics for which the guide suggests a question.
  suggestions = { 'quest', 'house', 'night', 'friends', 'dungeon' },
}

-- The first topic that fits is answered. Items count before the general topics: "How do I make a torch?" is about the torch.
local topics <const> = { 'friends', 'dungeon', 'house', 'night', 'axe', 'wood', 'food', 'health', 'death', 'people' }
local generalTopics <const> = { 'fire', 'fight', 'quest', 'build', 'craft', 'level', 'save', 'keys', 'map', 'greeting' }

-- The lower-case letters of German. Lua only knows those of English.
local umlauts <const> = { ['Ä'] = 'ä', ['Ö'] = 'ö', ['Ü'] = 'ü' }

-- "Log out" isn't about logs, and the Chinese "good evening" isn't about the evening.
local function simplify(text)
  return (text:lower():gsub('%p', ' '):gsub('\xC3.', umlauts):gsub('log ?out%f[%A]', 'quit'):gsub('晚上好', '你好'))
end

-- Whether a text has a word that starts like this, or is equal if a space follows. Chinese words may start anywhere.
local function mentions(text, start) return (' ' .. simplify(text) .. ' '):find('%A' .. simplify(start)) ~= nil end

local function findTopic(text, list)
  for _, topic in ipairs(list) do
    for start in Text('npc.words.' .. topic):gmatch '[^,]+' do
      if mentions(text, start) then return Text('npc.answer.' .. topic) end
    end
  end
end

-- Returns how to get the item with the longest name in the text: "stone axe" is no stone.
local function findItem(text)
  local name, answer = '', nil
  for _, item in pairs(CS.DBManager.Getinstance():GetResitem_templateList().dictTable) do
    local title, source = Text('goods.' .. item.Name), 'found.' .. item.Name
    if #title > #name and mentions(text, title) then
      if Crafting.CanBeMade(item.Name) then
        name, answer = title, Text('npc.recipe', title)
      elseif Text(source) ~= source then
        name, answer = title, Text('npc.source', title, Text(source))
      end
    end
  end
  return answer
end

function Advice.For(question)
  return findTopic(question, topics) or findItem(question) or findTopic(question, generalTopics) or Text 'npc.puzzled'
end

return Advice
