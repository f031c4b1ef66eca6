-- How a run through a dungeon ended, and what was won.

local Window = require 'Window'
local Look = require 'Look'
local Show = require 'Show'

local ResultWnd = Window.Of 'Dungeon'
ResultWnd.modal = true

function ResultWnd:Init()
  self:OnClick('home', function() self:Close() end)
  self:OnKey('Escape', function() self:Close() end)
end

function ResultWnd:Draw(run)
  self:Show {
    title = run.title, place = run.place, stars = Show.Stars(run.stars), level = run.level, growth = run.growth,
    facts = run.facts, prizes = run.prizes,
  }
  self:Fill('team', run.team, function(row, fighter)
    Show.Values(row, { title = fighter.name, note = fighter.note, icon = fighter.best and 'ui://Common/mark-leader' or '' })
    Look.Face(row:GetChild 'face.figure', fighter.look)
  end)
end

return ResultWnd
