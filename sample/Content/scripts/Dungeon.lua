-- The dungeon in the main window. The scripts DungeonCamp, DungeonFloor, DungeonMap, DungeonResult and DungeonUnlocks show parts of it.

local DungeonCamp = require 'DungeonCamp'
local DungeonFloor = require 'DungeonFloor'
local DungeonResult = require 'DungeonResult'
local DungeonUnlocks = require 'DungeonUnlocks'
local Guide = require 'Guide'
local Net = require 'Net'
local Notices = require 'Notices'
local Prices = require 'Prices'
local Text = require 'Text'

local game = CS.GameApp.Instance

local Dungeon = {}

function Dungeon.IsInside()
  local level = game.LevelManager
  return level and (level.LevelType == CS.LevelTypeE.roguelike or level.LevelType == CS.LevelTypeE.roguelikeCamp)
end

-- Leaves the dungeon. The next visit starts at the top, unless others are still playing.
function Dungeon.Leave()
  uiMgr:OpenWindow('QuestionWnd', true, {
    text = Text(DungeonFloor.HasOthers() and 'cellar.leaveOthers' or 'cellar.over'), yes = Text 'cellar.leave',
    act = function() Net.Send 'Client_Roguelike_Exit' end,
  })
end

-- Shows how many of the room's enemies are left.
local function showRemainingEnemies(wnd)
  local room = game.LevelManager.WorldMap.CurRoom
  wnd:Show { aim = not room.AimFinish and room.AimTotal > 0 and { title = Text('cellar.left', room.AimNow, room.AimTotal) } }
end

-- Covers the screen from the frame in which the old room is removed until the server has sent everything in the next one.
local function coverRoomChanges(wnd)
  local curtain = wnd:Child 'dark'
  wnd:OnMessage('Server_Enter_Room_Rsp', function()
    uiMgr:CloseWindow('NoteWnd', true) -- "The team moves on in 5 seconds"
    CS.GTween.KillAll(curtain, false)
    curtain.Alpha, curtain.Visible = 1, true
  end)
  wnd:OnMessage('Server_Ready_Rsp', function()
    CS.GTween.To(1, 0, 0.4):SetTarget(curtain):OnUpdate(function(tween) curtain.Alpha = tween.Value end)
  end)
end

-- What the player sees of the enemies in a room.
local function showEnemies(wnd)
  -- The player has entered a new room with enemies.
  wnd:OnEvent('Roguelike_Full_Tips', function(specials)
    Notices.Show(Text 'cellar.shut')
    for _, special in pairs(specials) do Notices.Show(Text('cellar.env.' .. special)) end
  end)
  for _, event in ipairs { 'Roguelike_Aim_Changed', 'Game_Language_Changed' } do
    wnd:OnEvent(event, function() showRemainingEnemies(wnd) end)
  end
  showRemainingEnemies(wnd)
  wnd:OnEvent('Roguelike_OnLevelClear', function() Notices.Show(Text 'cellar.won') end)
end

local function listItems(loot)
  local names = {}
  for _, entry in ipairs(loot) do table.insert(names, ('%d × %s'):format(entry.num, Text('goods.' .. entry.prefab))) end
  return table.concat(names, ', ')
end

local function announceBosses(wnd)
  wnd:OnMessage('Server_Instance_Team_Boss_Spawn_Ntf', function() Notices.Show(Text 'cellar.boss') end)
  wnd:OnMessage('Server_Instance_Team_Boss_Dead_Ntf', function(boss)
    local unit = game.UnitManager:GetUnitByObjName(boss.prefab)
    if unit then Notices.Show(Text('cellar.fallen', Text(unit.Data.Name))) end
  end)
  wnd:OnMessage('Server_Instance_Team_Boss_Drop', function(drop) Notices.Show(Text('cellar.drops', listItems(drop.SetLoot))) end)
end

-- Whether a pet follows the player: 'new' until the player was notified. The server reports the pet before the window exists.
local pet

Net.Listen('Server_CavePets_Info', function() pet = pet or 'new' end)
Net.Listen('Server_EnterGame_res', function() pet = nil end)

local function announcePet(wnd)
  wnd:After(1, function()
    if pet == 'new' then Notices.Show(Text 'cellar.pet') end
    pet = pet and 'known'
  end)
  wnd:OnMessage('Server_CavePets_TaskLevel', function(growth)
    if growth.num > 0 then Notices.Show(Text('cellar.pet.braver', growth.num)) end
  end)
end

function Dungeon.HandleEvents(wnd)
  DungeonUnlocks(wnd)
  if not Dungeon.IsInside() then return end
  wnd:After(2, function() Guide.Explain 'cellar' end) -- after a moment to look around
  DungeonFloor.HandleEvents(wnd)
  DungeonCamp(wnd)
  DungeonResult(wnd)
  Prices(wnd)
  announcePet(wnd)
  if game.LevelManager.LevelType == CS.LevelTypeE.roguelike then
    showEnemies(wnd)
    announceBosses(wnd)
    coverRoomChanges(wnd)
  end
end

return Dungeon
