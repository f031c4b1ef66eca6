-- Who is there, and what they say.

local Window = require 'Window'
local Chat = require 'Chat'
local Look = require 'Look'
local Show = require 'Show'

local FriendsWnd = Window.Of 'Friends'
FriendsWnd.modal = true

-- The names of those who speak: my own, and those of others.
local mine <const>, others <const> = '#9c3f30', '#41606a'

function FriendsWnd:Init()
  self:OnPage('people', function(page) self:List(page) end)
  self:OnChoose('channels', function(channel) self:Listen(channel) end)
  local field = self:Child 'say.title'
  local function say()
    Chat.Say(field.Text)
    field.Text = ''
  end
  field.OnSubmit:Add(say)
  self:OnClick('send', say)
  Chat.Hear(self, function() self:Shown() end)
end

function FriendsWnd:Shown()
  self:Draw { friends = {}, near = {}, blocked = {}, channels = Chat.Targets(), chosen = Chat.Target().target }
end

-- friends: lists of people ("friends", those who are "near", those who are "blocked"), and the channels with their lines
function FriendsWnd:Draw(friends)
  self.friends = friends
  self:List(self.view:GetController('people').SelectedPage)
  self:Fill('channels', friends.channels, function(row, channel)
    Show.Values(row, { title = channel.name, news = channel.news and { title = channel.news } or false })
  end)
  local chosen = #friends.channels
  for place, channel in ipairs(friends.channels) do
    if channel.target and channel.target == friends.chosen then chosen = place end
  end
  self:Choose('channels', chosen)
end

function FriendsWnd:List(page)
  self:Fill('list', self.friends[page] or {}, function(row, person)
    Show.Values(row, { title = person.name, note = person.note, state = person.state })
    Look.Face(row:GetChild 'face.figure', person.look)
  end)
end

-- Lines without somebody who says them are the game's.
function FriendsWnd:Listen(channel)
  if channel.target then Chat.Choose(channel.target) end
  self:Fill('lines', channel.lines, function(row, line)
    local text = CS.RichText.Escape(line.text)
    if line.by then
      text = ('[b][color=%s]%s[/color][/b]  %s'):format(line.me and mine or others, CS.RichText.Escape(line.by), text)
    end
    Show.Values(row, { title = text, time = line.time or '', from = line.by and 'other' or 'game' })
  end)
  if #channel.lines > 0 then self:Child('lines'):ScrollToView(#channel.lines - 1) end
end

return FriendsWnd
