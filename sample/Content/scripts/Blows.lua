-- What a blow takes flies up over who is hit. Blows(window) shows it behind all else in the window. Who doesn't see the world, as he
-- reads the map or a letter, is told that he is struck.

local Notices = require 'Notices'
local Text = require 'Text'

local helper, units = CS.LockWndHelper.Instance, CS.GameApp.Instance.UnitManager

-- Seconds: as long as it flies.
local life <const> = 0.9

-- Seconds until he is told again.
local pause <const> = 6

return function(wnd)
  local told = -math.huge

  local function warn()
    local top = uiMgr:Uppermost()
    if not top or not top.window.Modal or CS.Clock.RealTime < told + pause then return end
    told = CS.Clock.RealTime
    Notices.Show(Text 'hud.struck')
  end

  wnd:HearMessage('Server_Show_Take_Damage', function(blow)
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
