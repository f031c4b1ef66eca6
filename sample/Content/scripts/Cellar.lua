-- Down in the cellar: what keeps the player in a room, the way on from the camp, and what he has won when he leaves.

local Camp = require 'Camp'
local Net = require 'Net'
local Notices = require 'Notices'
local Prices = require 'Prices'
local Text = require 'Text'

local game = CS.GameApp.Instance
local things = CS.DBManager.Getinstance():GetResitem_templateList()

local Cellar = {}

function Cellar.IsThere()
  local level = game.LevelManager
  return level and (level.LevelType == CS.LevelTypeE.roguelike or level.LevelType == CS.LevelTypeE.roguelikeCamp)
end

-- Out of the cellar; the next time one begins at its top.
function Cellar.Leave()
  uiMgr:OpenWindow('QuestionWnd', true, {
    title = Text 'cellar.leave', text = Text 'cellar.over', yes = Text 'cellar.leave',
    act = function() Net.Send 'Client_Roguelike_Exit' end,
  })
end

function Cellar.Listen(wnd)
  if not Cellar.IsThere() then return end
  local floor, run = 1, nil
  Camp(wnd)
  Prices(wnd)
  wnd:Hear('Roguelike_Full_Tips', function() Notices.Show(Text 'cellar.shut') end)
  wnd:Hear('Roguelike_OnLevelClear', function() Notices.Show(Text 'cellar.won') end)
  wnd:HearMessage('Server_Roguelike_Info', function(info) floor = info.cur_floor end)
  Net.Send 'Client_Roguelike_Info_Req'
  wnd:Hear('Roguelike_GoNextLevel', function()
    uiMgr:OpenWindow('QuestionWnd', true, {
      title = Text('cellar.floor', floor), text = Text 'cellar.next', yes = Text 'dungeon.enter',
      act = function() Net.Send('Client_Roguelike_Choose_Floor', { floor = floor }) end,
    })
  end)
  wnd:HearMessage('Server_Dungeon_End_Info', function(info) run = info end)
  wnd:HearMessage('Server_Roguelike_Total_Prize', function(won)
    local prizes = {}
    for _, prize in ipairs(won.list) do
      table.insert(prizes, { icon = things:GetItem(prize.prefab).Icon, count = prize.num })
    end
    local time = ('%d:%02d'):format(run.finish_time // 60, run.finish_time % 60)
    uiMgr:OpenWindow('ResultWnd', true, {
      title = Text 'cellar.end', place = Text('cellar.floor', floor), prizes = prizes,
      facts = {
        { icon = 'ui://Common/mark-time', number = time, title = Text 'cellar.time' },
        { icon = 'ui://Common/mark-boss', number = run.team_info[1].killed, title = Text 'cellar.beaten' },
      },
    })
  end)
end

return Cellar
