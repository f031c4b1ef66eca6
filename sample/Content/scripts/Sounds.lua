-- Sounds for what the player receives and for changes of the player's own condition. Sounds of the world are in the table
-- Resprefab_state_audio.

local Net = require 'Net'

local game, chat, sounds = CS.GameApp.Instance, CS.ChatManager.GetInstance(), CS.SoundManager.Instance

-- After a sound, the same one isn't played again for up to five seconds. Several letters that arrive together only make one sound, and
-- warnings aren't repeated with every hit.
local function playSound(sound) sounds:Play(CS.SoundType.effect, CS.SoundPlayType.hold, sound, sounds.m_StageCamera, 0) end

-- What is known about the player's character: the last value of each property below, the type of the room, and whether the character
-- has fallen. Another character starts without them.
local lastValues, currentRoomType, isFallen = {}, nil, false

Net.Listen('Server_EnterGame_res', function() lastValues, currentRoomType, isFallen = {}, nil, false end)

for _, event in ipairs { 'PlayerSelfLevelUp', 'GameMsgHomeLevelUp' } do
  game:AddEventListener(event, function() playSound 'music/level_up' end)
end

-- Plays a sound each time that a value falls while less than a quarter is left.
local function warnWhenLow(current, maximum, sound)
  game:AddOnePropChangeEventWithData(current, function(event)
    local me = game.GameData.Self.PlayerSelf
    if not me or event.Data ~= me.Data.Prop then return end
    local left, previous = event.Data:GetPropUint(current, 0), lastValues[current] or 0
    if left < previous and left < event.Data:GetPropUint(maximum, 100) / 4 then playSound(sound) end
    lastValues[current] = left
  end, 0) -- for all units
end

warnWhenLow(CS.ValueType.PropHealthCurrent, CS.ValueType.PropHealthMax, 'HUD/health_down')
warnWhenLow(CS.ValueType.PropHungerCurrent, CS.ValueType.PropHungerMax, 'HUD/hunger_down')

-- Footsteps for grounds that look different in this world than the game expects: bare stone, and snow on the ice.
local footsteps <const> = {
  [CS.GROUND.ROCKY] = 'marble', [CS.GROUND.BRAZMORIA_TRIM] = 'marble', [CS.GROUND.RHOMBUSBRICK] = 'marble', [CS.GROUND.ICEFIELD] = 'snow',
}

game:AddEventListener('LevelMsg_LoadSceneComplete', function()
  local map = game.LevelManager.WorldMap
  for ground, kind in pairs(map and footsteps or {}) do map:GetGroundConfig(ground).runSound = 'movement/run_' .. kind end

  -- The door closes behind players who enter or leave a house.
  local previous, house = currentRoomType, CS.WorldType.WorldHouse
  currentRoomType = game.GameData.CurLevelData.CurPlayModel
  if previous and previous ~= currentRoomType and (previous == house or currentRoomType == house) then
    playSound 'new_QZ/roguelike/roguelike_door_close'
  end
end)

-- When a new quest follows a finished one, only the finished quest makes a sound.
game:AddEventListener('GetTaskGuideIDStatus', function(event)
  local me = game.UnitManager.Self
  if event.Data == CS.TaskState.InProgress and not sounds:BPlaying(me.Skin.PrefabRootObj, '/new_QZ/UI/ui_task_complete') then
    playSound 'UI/toast'
  end
end)

-- Players who enter a room also get the message that they are alive.
game:AddEventListener('LevelMsg_ON_PLAYER_DIE_REBORN', function(event)
  local wasFallen = isFallen
  isFallen = not event.Data
  if wasFallen ~= isFallen then playSound(isFallen and 'music/death' or 'music/revival') end
end)

-- The lobby's code for a letter that has just arrived.
local newLetter <const> = 6

Net.Listen('Server_Rece_Mail_Rsp', function(response)
  if response.code == newLetter then playSound 'things/letter' end
end)

-- The time of the last private message that was announced. Other channels make no sound.
local lastAnnounced = 0

game:AddEventListener('LevelMsg_NewChatMessage', function()
  local previous = lastAnnounced
  for _, line in pairs(chat:GetMiniChatMsgs()) do
    local isForPlayer = line.Type == CS.ChatChannelType.Private and line.FromUserID ~= chat.CurrentUserID
    if isForPlayer then lastAnnounced = math.max(lastAnnounced, line.CreateTime) end
  end
  if lastAnnounced > previous then playSound 'UI/toast' end
end)
