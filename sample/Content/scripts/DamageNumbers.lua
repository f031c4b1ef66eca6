-- Shows the damage of each hit above its target, behind everything else in the window. Players who can't see the world, because
-- they are reading the map or a letter, get a message when they are hit.

local Notices = require 'Notices'
local Text = require 'Text'

local helper, units = CS.LockWndHelper.Instance, CS.GameApp.Instance.UnitManager

-- Seconds that a number is visible. Its animation takes as long.
local life <const> = 0.9

-- Seconds between two messages.
local pause <const> = 6

return function(wnd)
  local told = -math.huge

  local function warn()
    local top = uiMgr:Uppermost()
    if not top or not top.window.Modal or CS.Clock.RealTime < told + pause then return end
    told = CS.Clock.RealTime
    Notices.Show(Text 'hud.struck')
  end

  wnd:OnMessage('Server_Show_Take_Damage', function(blow)
    if blow.obj_id == units.UserObjId then warn() end
    local number = CS.UIPackage.CreateObject('MainWnd', 'Blow')
    number:GetChild('number').Text = tostring(blow.damage)
    number.Touchable = false
    number.Pivot, number.PivotAsAnchor = CS.Vector2(0.5, 1), true
    wnd.view:AddChildAt(number, 0)
    helper:AddOne(blow.obj_id, number)
    number:GetTransition('fly'):Play()
    wnd:Every(life, function()
      helper:RemoveOne(blow.obj_id, number)
      number:Dispose()
    end, 1)
  end)
end
