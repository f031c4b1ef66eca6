-- Who is there, and what they say.

local Window = require 'Window'
local Look = require 'Look'
local Show = require 'Show'

local FriendsWnd = Window.Of 'Friends'
FriendsWnd.modal = true

-- The names of those who speak: my own, and those of others.
local mine <const>, others <const> = '#9c3f30', '#41606a'

function FriendsWnd:Init()
  self:OnPage('people', function(page) self:List(page) end)
  self:OnChoose('channels', function(channel) self:Listen(channel.lines) end)
end

-- friends: lists of people ("friends", those who are "near", those who are "blocked"), and the channels with their lines
function FriendsWnd:Draw(friends)
  self.friends = friends
  self:List(self.view:GetController('people').SelectedPage)
  self:Fill('channels', friends.channels, function(row, channel)
    Show.Values(row, { title = channel.name, news = channel.news and { title = channel.news } or false })
  end)
  self:Choose('channels', #friends.channels)
end

function FriendsWnd:List(page)
  self:Fill('list', self.friends[page] or {}, function(row, person)
    Show.Values(row, { title = person.name, note = person.note, state = person.state })
    Look.Face(row:GetChild 'face.figure', person.look)
  end)
end

-- Lines without somebody who says them are the game's.
function FriendsWnd:Listen(lines)
  self:Fill('lines', lines, function(row, line)
    local text = CS.RichText.Escape(line.text)
    if line.by then
      text = ('[b][color=%s]%s[/color][/b]  %s'):format(line.me and mine or others, CS.RichText.Escape(line.by), text)
    end
    Show.Values(row, { title = text, time = line.time or '', from = line.by and 'other' or 'game' })
  end)
end

return FriendsWnd
