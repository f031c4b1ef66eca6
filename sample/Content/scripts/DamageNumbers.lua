-- Shows the damage of each hit above its target, behind everything else in the window. Players who can't see the world, because
-- they are reading the map or a letter, get a message when they are hit.

local Notices = require 'Notices'
local Text = require 'Text'

local helper, units = CS.LockWndHelper.Instance, CS.GameApp.Instance.UnitManager

-- Seconds that a number is visible. Its animation takes as long.
local duration <const> = 0.9

-- Seconds between two messages.
local pause <const> = 6

return function(wnd)
  local lastWarning = -math.huge

  local function warn()
    local top = uiMgr:TopWindow()
    if not top or not top.window.Modal or CS.Clock.RealTime < lastWarning + pause then return end
    lastWarning = CS.Clock.RealTime
    Notices.Show(Text 'hud.struck')
  end

  wnd:OnMessage('Server_Show_Take_Damage', function(hit)
    if hit.obj_id == units.UserObjId then warn() end
    local number = CS.UIPackage.CreateObject('MainWnd', 'Blow')
    number:GetChild('number').Text = tostring(hit.damage)
    number.Touchable = false
    number.Pivot, number.PivotAsAnchor = CS.Vector2(0.5, 1), true
    wnd.view:AddChildAt(number, 0)
    helper:AddOne(hit.obj_id, number)
    number:GetTransition('fly'):Play()
    wnd:After(duration, function()
      helper:RemoveOne(hit.obj_id, number)
      number:Dispose()
    end)
  end)
end
