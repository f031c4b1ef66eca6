-- How a run through a dungeon ended, and what was won.

local Window = require 'Window'
local LoginFlow = require 'LoginFlow'
local Look = require 'Look'
local Show = require 'Show'

local ResultWnd = Window.Of 'Dungeon'
ResultWnd.modal = true

function ResultWnd:Init()
  local function leave() LoginFlow.ChangeRoom 'meadow' end
  self:OnClick('home', leave)
  self:OnClick('again', function() LoginFlow.GoDown() end)
  self:OnKey('Escape', leave)
end

function ResultWnd:Draw(run)
  self:Show {
    title = run.title, place = run.place, stars = run.stars and Show.Stars(run.stars) or {}, level = run.level, growth = run.growth or false,
    facts = run.facts, prizes = run.prizes,
  }
  self:Fill('team', run.team or {}, function(row, fighter)
    Show.Values(row, { title = fighter.name, note = fighter.note, icon = fighter.best and 'ui://Common/mark-leader' or '' })
    Look.Face(row:GetChild 'face.figure', fighter.look)
  end)
end

return ResultWnd
