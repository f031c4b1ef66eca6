-- Lets the player interact with the world: with the buttons of the main window, with their keys, and by clicking in the world.

local Building = require 'Building'
local MapSigns = require 'MapSigns'
local Net = require 'Net'
local Notices = require 'Notices'
local Presses = require 'Presses'
local Text = require 'Text'

local game = CS.GameApp.Instance

-- For each button: its key, and the name and number that the game knows it by. The game chooses their targets in this order.
-- Buttons for fighting aren't shown indoors.
local buttons <const> = {
  { part = 'attack', key = 'F', name = 'attack_btn', number = 1, fights = true },
  { part = 'act', key = 'Space', text = 'key.space', name = 'main_btn', number = 2 },
  { part = 'other', key = 'E', name = 'sub_btn', number = 3 },
  { part = 'next', key = 'Tab', name = 'ui_cancel_lock_atk_btn', number = 101, fights = true },
}

-- The id of the text "No enemy is close enough."
local noEnemy <const> = 5242000

-- The distance at which attacks find an enemy: about as far as the player sees.
local attackRange <const> = CS.DBManager.Getinstance():GetResActBtnCfgList():GetConfig(1).NearRange

-- Says why a button does nothing, or why an attack ignores the nearest animal. What is in the dark can't be used or attacked.
local function explainPress(hasTarget, isAttack)
  local player, isInLight = game.UnitManager.Self, CS.InteractionHelper.CheckInLightArea
  if player.IsGhost then return end
  local enemy = isAttack and game.InteractionManager:NearestActUnit(CS.Com_Actions.Attack)
  local isNear = enemy and enemy.Alive and enemy.SqrLengthWithHost < attackRange ^ 2
  if isNear and not isInLight(enemy) or not hasTarget and not isInLight(player) then
    Notices.Show(Text 'hud.dark')
  elseif isAttack and not hasTarget then
    Notices.Show(Text(isNear and 'hud.peaceful' or noEnemy))
  end
end

-- After a conversation, players may tap Space some more. Until they pause for so many seconds, it uses nothing.
local pause <const> = 1

-- Whether the player hasn't paused since the last conversation.
local tapsOn = false

-- The key holds the button down like the mouse would. Players may already hold it before there is anything to gather or to attack.
local function pressButton(button, part)
  if button.key == 'Space' then
    tapsOn = tapsOn and Presses.secondsSinceSameKey < pause
    if tapsOn then return end
  end
  explainPress(part.Visible and part.Enabled, part.Visible and button.part == 'attack')
  part.Held = true
  game.InteractionManager:PressBtn(button.number)
  return function()
    part.Held = false
    game.InteractionManager:ReleaseBtn(button.number)
  end
end

return function(wnd)
  local actions = game.InteractionManager

  -- The player's setting: whether attacks stay on the same enemy, or each attack chooses a new one.
  actions.IsLockModel, actions.ClickScenePathfinding = CS.Preferences.GetInt('ChangesFoes') == 0, true
  actions.UnLockModelSelectType = 1 -- choose the nearest enemy; with 0, it would be the weakest
  game.UnitManager:EnableCullingObjectCoverPlayer(true)
  local isOutside = not game.LevelManager or game.LevelManager.LevelType ~= CS.LevelTypeE.interior
  for _, button in ipairs(buttons) do
    local part = wnd:Child(button.part)
    part.Visible = isOutside or not button.fights
    if part.Visible then
      part:GetChild('key'):SetText(button.text or button.key)
      wnd:OnKey(button.key, function() return pressButton(button, part) end)
      actions:InitBtn(button.name, part) -- the game sets its icon and text, and handles clicks on it
    end
  end
  local function showActions(alive) wnd:Show { attack = alive and isOutside, act = alive } end
  wnd:OnEvent('LevelMsg_ON_PLAYER_DIE_REBORN', showActions)
  if game.UnitManager.Self then showActions(not game.UnitManager.Self.IsGhost) end
  wnd:OnEvent('FUIMsg_OnFullDarkStateChange', function() explainPress(false, false) end)
  wnd:OnEvent('LevelMsg_OnSleepIn', function(bed)
    local me = game.UnitManager.Self
    if me:InFightState() then return me:ShowTalk_ntf(CS.InteractionManager.NotInFight) end
    Net.Send('Client_Play_Action_Req', { target_obj_id = bed.Data.UserObjId, action_type = CS.Com_Actions.Sleepin })
  end)
  wnd:OnEvent('UI_Custom_Action_Msg', function(action)
    if action.actionTypes == CS.Com_Actions.Switchworld then
      uiMgr:OpenWindow('DungeonWnd', true, MapSigns.DungeonAt(action.targetUnit.Skin.Position))
    elseif action.actionTypes == CS.Com_Actions.Openhomebuilding and not uiMgr:IsShowing 'CraftWnd' then
      uiMgr:OpenWindow('CraftWnd', true) -- at home, GenerateMenuModel does this
    end
  end)

  wnd:OnEvent('FUIMsg_NPC_Talking_State_Change', function() tapsOn = true end)

  -- The press counts, not the release: while the player walks, the world moves under the pointer.
  wnd:OnWorldEvent('onTouchBegin', function(event)
    local at = event.InputEvent
    if at.Button == 0 then return game:DispatchEvent('LevelMsg_ClickOnScene', CS.Vector2(at.X, CS.Screen.Height - at.Y)) end

    -- The right button opens the menu of another player, even in a fight.
    local unit = game.UnitManager:GetSeen(Building.GroundAt(at.Position))
    if unit and unit.IsPlayer then game:DispatchEvent('LevelMsg_ClickOnPlayer', unit) end
  end)
end
