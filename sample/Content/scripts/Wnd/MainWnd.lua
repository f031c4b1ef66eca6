-- How the player fares, and the way to everything else.

local Window = require 'Window'

local MainWnd = Window.Of 'MainWnd'

-- Which of the player's properties each bar shows, and which says how much there can be.
local bars = {
  health = { now = CS.ValueType.PropHealthCurrent, most = CS.ValueType.PropHealthMax },
  hunger = { now = CS.ValueType.PropHungerCurrent, most = CS.ValueType.PropHungerMax },
  mind = { now = CS.ValueType.PropSanityCurrent, most = CS.ValueType.PropSanityMax },
}

function MainWnd:Init()
  self:OnClick('menu', function() uiMgr:OpenWindow('MenuWnd', true) end)
end

function MainWnd:Shown()
  local player = CS.GameApp.Instance.GameData.Self.PlayerSelf
  self:Child('player').Text = CS.RoleManager.Instance:GetRoleNickName()
  if not player then return end
  local properties = player.Data.Prop
  for name, bar in pairs(bars) do
    local shown = self:Child(name)
    local function show()
      shown.Max = math.max(properties:GetPropUint(bar.most, 100), 1)
      shown.Value = properties:GetPropUint(bar.now, 0)
    end
    self:HearProperty(properties.ObjId, bar.now, show)
    self:HearProperty(properties.ObjId, bar.most, show)
    show()
  end
end

return MainWnd
