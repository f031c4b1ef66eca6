-- Shown when the player has died. Another player may help them up. Players who don't want to wait for help come back to life at a camp
-- or at the entrance of the dungeon.

local Window = require 'Window'
local Dungeon = require 'Dungeon'
local Net = require 'Net'

local FallenWnd = Window.Of 'MainWnd'
FallenWnd.interrupts = true

local game = CS.GameApp.Instance

local causesWithText <const> = { hunger = 'fallen.hunger', cold = 'fallen.cold', poison = 'fallen.poison' }

-- The distance from the upper edge of the screen, so that the window is below the player's figure.
local top <const> = 430

-- These windows stay open.
local otherWindows <const> = { 'MainWnd', 'LoadingWnd', 'LockWnd', 'LostWnd', 'MessageNotificationWnd', 'NoteWnd', 'TaskTipsWnd' }

-- The player can't open these again, so they return after the respawn.
local returningWindows <const> = { PhotoWnd = true, QuestionWnd = true }

local function respawn() Net.Send 'Client_Reborn_Role_Req' end

function FallenWnd:Init()
  self:OnClick('back', respawn)
  self:OnMessage('Server_Require_Dead_Reason_Rsp', function(reason) self:ShowCause(reason.cause) end)
  self:OnEvent('LevelMsg_ON_PLAYER_DIE_REBORN', function(alive)
    if alive then self:Close() end
  end)
end

function FallenWnd:Shown()
  self.window:SetXY(self.window.X, top)
  self:Child('back'):SetText(Dungeon.IsInside() and 'fallen.below' or 'fallen.back')
  self:ShowCause ''
  for name, wnd in pairs(uiMgr.open) do
    if wnd.view:GetChild 'frame' and not returningWindows[name] then uiMgr:CloseWindow(name, true) end
  end
  uiMgr:HideWndsExcept(self.name, table.unpack(otherWindows))
  self:LookForHelp()
  self:Every(0.3, function() self:LookForHelp() end)
  Net.Send 'Client_Require_Dead_Reason_Req'
end

function FallenWnd:LookForHelp()
  local hasHelper, isAlone = false, true
  for _, unit in pairs(game.UnitManager.UnitLst) do
    if unit.IsPlayer and unit ~= game.UnitManager.Self then
      hasHelper, isAlone = hasHelper or not unit.IsGhost, false
    end
  end
  self:Child('help'):SetText(hasHelper and 'fallen.hint' or 'fallen.kept')

  -- With others nearby, Enter opens the chat, even if they have fallen, too. Players who tap Space in a fight must not miss their help.
  for _, key in ipairs { 'Enter', 'Space' } do self:OnKey(key, isAlone and respawn or nil) end
end

-- cause: a need such as hunger, or the name of a kind of creature
function FallenWnd:ShowCause(cause)
  local text, killer = causesWithText[cause], game.UnitManager:GetUnitByObjName(cause)
  if killer then self:Child('cause'):SetText('fallen.foe', killer.Data.Name) else self:Child('cause'):SetText(text or '') end
end

return FallenWnd
