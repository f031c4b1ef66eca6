-- The name of the player's home, its weather, time of day and music. Visitors find them as well.

local Window = require 'Window'
local Building = require 'Building'
local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'

local HomeSettingWnd = Window.Of 'Homeland'
HomeSettingWnd.modal = true

-- The choices for each of the server's settings, from 0.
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
local wanted, refused

local answers <const> = { [0] = 'home.named', 'home.unnamed', 'guild.words' }

Net.Listen('Server_Rename_Home_Rsp', function(answer)
  refused = answer.error_code ~= 0 and wanted or nil
  Notices.Show(Text(answers[answer.error_code]))
end)

Net.Listen('Server_EnterGame_res', function() refused = nil end)

-- Saves a new name when the field loses the focus or the window closes.
function HomeSettingWnd:Rename()
  local name = self:Child('name.title').Text
  if name == self.called then return end
  self.called, wanted = name, name
  Net.Send('Client_Rename_Home_Req', { name = name })
end

function HomeSettingWnd:Close()
  self:Rename()
  Window.Close(self)
end

-- home: its name, the settings as in HomeSettingInfo, and who may visit
function HomeSettingWnd:Draw(home)
  self.called = refused or home.name
  self:Child('name.title').Text = self.called
  for name, texts in pairs(choices) do
    local box, names = self:Child(name), {}
    for place, text in ipairs(texts) do names[place] = Text(text) end
    box.Items = names
    box.SelectedIndex = home.setting[name]
    box:On('onChanged'):Add(function() self:Ask() end)
  end
  local visits = self:Child 'visits'
  visits.Items = { Text 'home.friends', Text 'home.nobody' }
  visits.SelectedIndex = home.visits or 0
  visits:On('onChanged'):Add(function() Net.Send('Client_Set_VisitHome_Attr', { visit_attr = visits.SelectedIndex }) end)
end

-- Sends the settings. The server sends them to everybody in the home.
function HomeSettingWnd:Ask()
  local wish = {}
  for name in pairs(choices) do wish[name] = self:Child(name).SelectedIndex end
  Net.Send('Client_Update_HomeSetting_Req', { setting = wish })
end

return HomeSettingWnd
