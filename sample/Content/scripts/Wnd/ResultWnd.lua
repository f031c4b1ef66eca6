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

-- run: its title and place, the stars for it, up to three; the team, the level and how much of it is done; facts and prizes
function ResultWnd:Draw(run)
  self:Show {
    title = run.title, place = run.place, stars = Show.Stars(run.stars), level = run.level, growth = run.growth, facts = run.facts,
    prizes = run.prizes,
  }
  self:Fill('team', run.team, function(row, fighter)
    Show.Values(row, { title = fighter.name, note = fighter.note, icon = fighter.best and 'ui://Common/mark-leader' or '' })
    local face = row:GetChild 'face.figure'
    if fighter.look then Look.Face(face, fighter.look) else Look.FaceOf(face, fighter.unit) end
  end)
end

return ResultWnd
