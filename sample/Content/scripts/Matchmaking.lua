-- Finding other players for a dungeon. The player waits until somebody else chooses the same dungeon.

local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'

local Matchmaking = { isWaiting = false }

-- The server's codes for the status of the search, and for the player's answer.
local ended <const>, found <const> = 0, 2
local declined <const>, accepted <const> = 0, 1

-- The size of a team.
local teamSize <const> = 2

function Matchmaking.Start(dungeon, level)
  Net.Send('Client_Match_Start_Req', { roomtype = dungeon, people_pattern = teamSize, difficulty = level })
end

function Matchmaking.Stop() Net.Send 'Client_Match_Cancel_Req' end

-- The open question. An answer isn't sent when it is too late.
local openQuestion

local function askToEnter(seconds)
  local thisQuestion = {}
  openQuestion = thisQuestion
  local function respond(ret)
    if openQuestion ~= thisQuestion then return end
    openQuestion = nil
    Net.Send('Client_Match_Enter_Req', { ret = ret })
  end
  uiMgr:OpenWindow('QuestionWnd', true, {
    title = Text 'match.title', text = Text('match.found', seconds), yes = Text 'dungeon.enter',
    act = function() respond(accepted) end, refuse = function() respond(declined) end,
  })
end

-- Whether the latest status was "found".
local hasPlayers = false

Net.Listen('Server_Match_Ntf', function(news)
  Matchmaking.isWaiting = news.status ~= ended
  if hasPlayers and Matchmaking.isWaiting then Notices.Show(Text 'match.left') end
  hasPlayers = news.status == found
  if openQuestion then
    openQuestion = nil
    uiMgr:CloseWindow('QuestionWnd', true, true)
    if not Matchmaking.isWaiting then Notices.Show(Text 'match.over') end -- the player hasn't answered in time
  end
  if hasPlayers then askToEnter(news.time) end
end)

-- Whether another member of the player's team is waiting for players.
local isTeamWaiting = false

Net.Listen('Server_Instance_Team_Is_Match_Ntf', function(news)
  if news.is_match and not isTeamWaiting and not Matchmaking.isWaiting then Notices.Show(Text 'match.mate') end
  isTeamWaiting = news.is_match
end)

-- The search ends when the player leaves the room or loses the connection.
CS.GameApp.Instance:AddEventListener('LevelMsg_LoadSceneComplete', function()
  if Matchmaking.isWaiting then Notices.Show(Text 'match.over') end
  Matchmaking.isWaiting, hasPlayers, isTeamWaiting = false, false, false
end)
Net.Listen('Server_EnterGame_res', function() Matchmaking.isWaiting, hasPlayers = false, false end)

return Matchmaking
