-- The name of the player's home, its weather, time of day and music. They also apply to visitors.

local Window = require 'Window'
local Building = require 'Building'
local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'

local HomeSettingWnd = Window.Of 'Homeland'
HomeSettingWnd.modal = true

-- The server's settings, and the choices for each. The first choice has the value 0.
local choices <const> = {
  weather_id = { 'home.asItComes', 'home.dry', 'home.rain', 'home.snow', 'home.sunny' },
  day_night_id = { 'home.asItComes', 'home.day', 'home.dusk', 'home.night' },
  bgm_id = { 'home.asItComes', 'home.waltz', 'home.jig', 'home.lullaby' },
}

function HomeSettingWnd:Init()
  local name = self:Child 'name.title'
  name.MaxLength = 20
  name:On('onFocusOut'):Add(function() self:Rename() end)
  name:On('onSubmit'):Add(function() self:Rename() end)
  self:OnClick('layouts', function()
    self:Close()
    uiMgr:OpenWindow('LayoutWnd', true, Building.layouts)
  end)
  self:OnClick('log', function()
    self:Close()
    uiMgr:OpenWindow('VisitorsWnd', true)
  end)
end

-- A rejected name stays in its field, so that the player can change it.
local requestedName, rejectedName

local results <const> = { [0] = 'home.named', 'home.unnamed', 'guild.words' }

Net.Listen('Server_Rename_Home_Rsp', function(response)
  rejectedName = response.error_code ~= 0 and requestedName or nil
  Notices.Show(Text(results[response.error_code]))
end)

Net.Listen('Server_EnterGame_res', function() rejectedName = nil end)

-- Saves a new name when the field loses the focus or the window closes.
function HomeSettingWnd:Rename()
  local name = self:Child('name.title').Text
  if name == self.savedName then return end
  self.savedName, requestedName = name, name
  Net.Send('Client_Rename_Home_Req', { name = name })
end

function HomeSettingWnd:Close()
  self:Rename()
  Window.Close(self)
end

-- home: its name, the settings as in HomeSettingInfo, and who may visit
function HomeSettingWnd:Draw(home)
  self.savedName = rejectedName or home.name
  self:Child('name.title').Text = self.savedName
  for name, texts in pairs(choices) do
    local box, names = self:Child(name), {}
    for index, text in ipairs(texts) do names[index] = Text(text) end
    box.Items = names
    box.SelectedIndex = home.setting[name]
    box:On('onChanged'):Add(function() self:SendSettings() end)
  end
  local visits = self:Child 'visits'
  visits.Items = { Text 'home.friends', Text 'home.nobody' }
  visits.SelectedIndex = home.visits or 0
  visits:On('onChanged'):Add(function() Net.Send('Client_Set_VisitHome_Attr', { visit_attr = visits.SelectedIndex }) end)
end

-- Sends the settings. The server sends them to everybody in the home.
function HomeSettingWnd:SendSettings()
  local settings = {}
  for name in pairs(choices) do settings[name] = self:Child(name).SelectedIndex end
  Net.Send('Client_Update_HomeSetting_Req', { setting = settings })
end

return HomeSettingWnd
