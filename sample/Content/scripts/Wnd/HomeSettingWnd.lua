-- How the player likes it at home: its name, the weather, the hour and the music. Whoever visits him finds it so.

local Window = require 'Window'
local Building = require 'Building'
local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'

local HomeSettingWnd = Window.Of 'Homeland'
HomeSettingWnd.modal = true

-- By the server's name for each: its choices, from 0 on.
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

-- What the home can't be called waits in its field to be written otherwise.
local wanted, refused

local answers <const> = { [0] = 'home.named', 'home.unnamed', 'guild.words' }

Net.Hear('Server_Rename_Home_Rsp', function(answer)
  refused = answer.error_code ~= 0 and wanted or nil
  Notices.Show(Text(answers[answer.error_code]))
end)

-- Another role has another home.
Net.Hear('Server_EnterGame_res', function() refused = nil end)

-- A new name holds when the player goes on to something else, or closes the window.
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

-- home: its name, the setting as in HomeSettingInfo, and who may visit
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

-- The server decides, and tells everybody there.
function HomeSettingWnd:Ask()
  local wish = {}
  for name in pairs(choices) do wish[name] = self:Child(name).SelectedIndex end
  Net.Send('Client_Update_HomeSetting_Req', { setting = wish })
end

return HomeSettingWnd
