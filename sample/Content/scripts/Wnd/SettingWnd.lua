-- Graphics, sound and other settings, the list of keys, and the buttons to leave the game. Changes take effect immediately.

local Window = require 'Window'
local CommunityBoard = require 'CommunityBoard'
local Language = require 'Language'
local LoginFlow = require 'LoginFlow'
local Notices = require 'Notices'
local Quit = require 'Quit'
local Show = require 'Show'
local Team = require 'Team'
local Text = require 'Text'

local fairy = CS.FairyUtils.Instance

local SettingWnd = Window.Of 'Setting'
SettingWnd.modal = true

local qualities <const> = { 'menu.plain', 'menu.good', 'menu.best' }

local sizes <const> = { { 1280, 720 }, { 1600, 900 }, { 1920, 1080 }, { 2560, 1080 }, { 2560, 1440 }, { 3440, 1440 }, { 3840, 2160 } }

-- The check boxes. Each saves a preference: 1 if it is on, otherwise 0.
local switches <const> = {
  -- Whether attacks choose a new target each time, instead of staying on one.
  { text = 'setting.foes', preference = 'ChangesFoes', default = 0, apply = function(isOn)
    CS.GameApp.Instance.InteractionManager.IsLockModel = not isOn
  end },
}

local function group(text, type)
  local manager = CS.SoundManager.Instance
  return {
    text = text, volume = function() return manager:GetSoundVolume(type) end,
    set = function(volume) manager:SetSoundVolume(type, volume) end,
  }
end

local sounds <const> = {
  group('setting.music', CS.SoundType.musicBGM), group('setting.effects', CS.SoundType.effect),
  group('setting.nature', CS.SoundType.environment), { text = 'setting.voices', volume = Team.Volume, set = Team.SetVolume },
}

local keys <const> = {
  { 'key.walk', 'W A S D' }, { 'key.walkToo', 'key.arrows' }, { 'key.offered', 'key.space' }, { 'key.second', 'E' },
  { 'key.attack', 'F' }, { 'key.foe', 'Tab' }, { 'key.skills', '1–3' }, { 'key.hands', '4–9' }, { 'bag.title', 'B' },
  { 'craft.title', 'C' }, { 'task.title', 'J' }, { 'map.title', 'M' }, { 'key.home', 'H' }, { 'key.build', 'V' },
  { 'friends.title', 'O' }, { 'team.title', 'T' }, { 'mail.title', 'L' }, { 'guild.title', 'U' }, { 'board.title', 'N' },
  { 'key.say', 'Enter' }, { 'key.nearer', '-' }, { 'key.farther', 'key.equals' }, { 'key.turn', 'Q' }, { 'key.turnBack', 'X' },
  { 'photo.title', 'P' }, { 'film.title', 'K' }, { 'key.menu', 'Esc' },
}

local exits <const> = {
  { text = 'menu.leave', go = LoginFlow.LeaveRoom },
  { text = 'menu.login', go = LoginFlow.LogOutAndForgetPassword },
  { text = 'menu.quit', go = Quit },
}

function SettingWnd:Init()
  Language.FillComboBox(self:Child 'settings.language.choice')
  self:FillComboBox('quality', qualities, math.min(fairy.mQuality, #qualities - 1) + 1, function(index)
    fairy:SetQuality(index - 1)
    CS.Preferences.Set('GameQualityLevel', index - 1)
  end)
  self:FillSizes()
  self:Fill('switches', switches, function(box, switch)
    box.Name = switch.preference
    box:SetText(switch.text)
    box.Selected = CS.Preferences.GetInt(switch.preference, switch.default) == 1
    box.OnChanged:Add(function()
      CS.Preferences.Set(switch.preference, box.Selected and 1 or 0)
      if switch.apply then switch.apply(box.Selected) end
    end)
  end)
  self:Fill('keys', keys, function(row, action)
    row:SetText(action[1])
    row:GetChild('key'):SetText(action[2])
  end)
  self:Fill('ways', exits, function(button, exit)
    button:SetText(exit.text)
    button.OnClick:Add(function()
      self:Close()
      exit.go()
    end)
  end)
  self:OnClick('people', function()
    self:Close()
    uiMgr:OpenWindow('PeopleWnd', true)
  end)
  self:OnClick('board', function()
    self:Close()
    CommunityBoard()
  end)
  self:OnClick('repair', function()
    CS.PlatformManager.Instance:MarkFix()
    Notices.Show(Text 'setting.repairs')
  end)
  self:OnClick('stay', function() self:Close() end)
end

-- Lets the player choose one of several texts for a setting.
function SettingWnd:FillComboBox(setting, texts, chosen, choose)
  local box = self:Child('settings.' .. setting .. '.choice')
  local function showNames()
    local names = {}
    for index, text in ipairs(texts) do names[index] = Text(text) end
    box.Items = names
  end
  showNames()
  self:OnEvent('Game_Language_Changed', showNames)
  box.SelectedIndex = chosen - 1
  box:On('onChanged'):Add(function() choose(box.SelectedIndex + 1) end)
end

-- Offers all sizes that fit on the display, and the current size if it is a different one.
function SettingWnd:FillSizes()
  local screen = CS.Screen
  local offered, names, chosen = {}, {}, nil
  local function offer(size)
    table.insert(offered, size)
    table.insert(names, size[1] .. ' × ' .. size[2])
    if size[1] == screen.Width and size[2] == screen.Height then chosen = #offered end
  end
  for _, size in ipairs(sizes) do
    if screen.HasRoom(size[1], size[2]) then offer(size) end
  end
  if not chosen then offer { screen.Width, screen.Height } end
  table.insert(names, 'setting.full')
  self:FillComboBox('size', names, screen.FullScreen and #names or chosen, function(index)
    screen.FullScreen = index == #names
    if offered[index] then screen.SetSize(offered[index][1], offered[index][2]) end
  end)
end

function SettingWnd:Shown()
  local volumes = {}
  for index, sound in ipairs(sounds) do volumes[index] = sound.volume() * 100 end
  self:Draw(volumes)
end

-- volumes: of music, effects, nature and voices, from 0 to 100
function SettingWnd:Draw(volumes)
  local rows = {}
  for index, sound in ipairs(sounds) do rows[index] = { sound = sound, volume = volumes[index] } end
  self:Fill('sounds', rows, function(row, shown)
    local slider = row:GetChild 'slider'
    local function showValue() Show.Values(row, { value = math.floor(slider.Value + 0.5) }) end
    row:SetText(shown.sound.text)
    slider.Value = shown.volume
    slider.OnChanged:Add(function()
      shown.sound.set(slider.Value / 100)
      showValue()
    end)
    showValue()
  end)
end

return SettingWnd
