-- Who the player is and how he fares, the hour, and the way to everything else.

local Window = require 'Window'
local LoginFlow = require 'LoginFlow'
local Look = require 'Look'

local MainWnd = Window.Of 'MainWnd'

-- Which of the player's properties each bar shows, and which says how much there can be.
local bars = {
  health = { now = CS.ValueType.PropHealthCurrent, most = CS.ValueType.PropHealthMax },
  hunger = { now = CS.ValueType.PropHungerCurrent, most = CS.ValueType.PropHungerMax },
  mind = { now = CS.ValueType.PropSanityCurrent, most = CS.ValueType.PropSanityMax },
}

-- Times of day as the servers name them.
local hours <const> = { Day = 'hud.noon', Dusk = 'hud.dusk', Night = 'hud.night' }

-- So many units of the window for each unit of a figure, and where its feet are: the head fills the portrait.
local figureSize <const>, feet <const> = 25, 104

function MainWnd:Init()
  self:OnClick('menu', function() uiMgr:OpenWindow('MenuWnd', true) end)
  self:HearMessage('Server_Day_Change_Ntf', function() self:ShowHour() end)
  self.figure = Look.Stand(self:Child 'portrait.face.figure', feet, figureSize)
end

function MainWnd:Gone()
  self.figure:Destroy()
end

function MainWnd:Shown()
  local game = CS.GameApp.Instance.GameData
  self:Child('player').Text = CS.RoleManager.Instance:GetRoleNickName()
  local role = LoginFlow.Role()
  if role then Look.Dress(self.figure, role) end
  self:ShowHour()
  if game.Self.PlayerSelf then self:ShowBars(game.Self.PlayerSelf.Data.Prop) end
end

function MainWnd:ShowHour()
  local weather = CS.GameApp.Instance.GameData.CurLevelData.weatherData
  for hour, name in pairs(hours) do
    if weather.DayType == CS.day_night_type[hour] then
      self:Child('hour'):SetText('hud.day', weather.PassDay, name)
    end
  end
end

function MainWnd:ShowBars(properties)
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
