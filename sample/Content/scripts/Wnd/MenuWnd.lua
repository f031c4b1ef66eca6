-- Language, quality, who is here, and the way out.

local Window = require 'Window'
local Language = require 'Language'
local LoginFlow = require 'LoginFlow'
local Text = require 'Text'

local MenuWnd = Window.Of 'MainWnd'
MenuWnd.modal = true

local qualities <const> = { 'menu.plain', 'menu.good', 'menu.best' }

function MenuWnd:Init()
  Language.Offer(self:Child 'language')
  self:OfferQuality(self:Child 'quality')

  self:OnClick('stay', function() self:Close() end)
  self:OnClick('people', function()
    self:Close()
    uiMgr:OpenWindow('PeopleWnd', true)
  end)
  self:OnClick('leave', function()
    self:Close()
    LoginFlow.LeaveRoom()
  end)
end

function MenuWnd:OfferQuality(box)
  local fairy = CS.FairyUtils.Instance
  local function name()
    local names = {}
    for place, key in ipairs(qualities) do names[place] = Text(key) end
    box.Items = names
  end
  name()
  self:Hear('Game_Language_Changed', name)
  box.SelectedIndex = math.min(fairy.mQuality, #qualities - 1)
  box:On('onChanged'):Add(function()
    fairy:SetQuality(box.SelectedIndex)
    CS.Preferences.Set('GameQualityLevel', box.SelectedIndex)
  end)
end

return MenuWnd
