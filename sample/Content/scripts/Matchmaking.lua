-- Finding other players for a dungeon. The player waits until somebody else chooses the same one.

local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'

local Matchmaking = { waits = false }

local over <const>, asked <const> = 0, 2
local no <const>, yes <const> = 0, 1

-- The size of a team.
local people <const> = 2

function Matchmaking.Start(dungeon, level)
  Net.Send('Client_Match_Start_Req', { roomtype = dungeon, people_pattern = people, difficulty = level })
end

function Matchmaking.Stop() Net.Send 'Client_Match_Cancel_Req' end

-- The open question. An answer isn't sent when it is too late.
local question

local function ask(seconds)
  local this = {}
  question = this
  local function answer(ret)
    if question ~= this then return end
    question = nil
    Net.Send('Client_Match_Enter_Req', { ret = ret })
  end
  uiMgr:OpenWindow('QuestionWnd', true, {
    title = Text 'match.title', text = Text('match.found', seconds), yes = Text 'dungeon.enter',
    act = function() answer(yes) end, refuse = function() answer(no) end,
  })
end

Net.Listen('Server_Match_Ntf', function(news)
  Matchmaking.waits = news.status ~= over
  if question then
    question = nil
    uiMgr:CloseWindow('QuestionWnd', true, true)
  end
  if news.status == asked then ask(news.time) end
end)

-- Whether another member of the player's team is waiting for players.
local mateWaits = false

Net.Listen('Server_Instance_Team_Is_Match_Ntf', function(news)
  if news.is_match and not mateWaits and not Matchmaking.waits then Notices.Show(Text 'match.mate') end
  mateWaits = news.is_match
end)

-- Leaving the room ends the search.
CS.GameApp.Instance:AddEventListener('LevelMsg_ExitSceneComplete', function() Matchmaking.waits = false end)

return Matchmaking
