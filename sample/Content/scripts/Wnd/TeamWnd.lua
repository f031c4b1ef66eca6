-- Those who go into a dungeon together.

local Window = require 'Window'
local Look = require 'Look'
local Show = require 'Show'

local TeamWnd = Window.Of 'Group'
TeamWnd.modal = true

-- Where feet stand on a member's card, and so many of the window's units for one of the figure's.
local feet <const>, size <const> = 168, 34

-- team: where it goes, whether others may join, what I am in it, and its members; a place that is free has no look
function TeamWnd:Draw(team)
  self:Show { where = team.where, me = team.me }
  self:Child('open').Selected = team.open
  self:Fill('members', team.members, function(row, member)
    Show.Values(row, {
      title = member.name, note = member.note, state = member.state, role = member.role or 'member',
      supplies = member.supplies or {},
    })
    if member.look then Look.Stand(row:GetChild 'stand.figure', member.look, feet, size) end
  end)
end

return TeamWnd
