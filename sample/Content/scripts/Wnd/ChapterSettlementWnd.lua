-- The end of a chapter, with the player's progress.

local Window = require 'Window'
local Text = require 'Text'

local ChapterSettlementWnd = Window.Of 'Task'
ChapterSettlementWnd.modal, ChapterSettlementWnd.interrupts = true, true

local game = CS.GameApp.Instance

function ChapterSettlementWnd:Init()
  self:OnClick('goOn', function() self:Close() end)
  for _, key in ipairs { 'Escape', 'Enter', 'Space' } do self:OnKey(key, function() self:Close() end) end
  self:OnEvent('TaskEvent.ChapterSettlement', function(chapter)
    self:Draw {
      title = Text('chapter.' .. chapter), story = Text('chapter.' .. chapter .. '.story'),
      facts = {
        { icon = 'ui://Common/mark-tasks', title = Text 'chapter.tasks', number = game.TaskManager.CompleteDict.Count },
        { icon = 'ui://Common/mark-time', title = Text 'chapter.days', number = game.GameData.CurLevelData.weatherData.PassDay },
      },
    }
  end)
end

return ChapterSettlementWnd
