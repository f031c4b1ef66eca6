-- An upgrade at home: more land, a plan, a better building or a higher level. The player decides.

local Window = require 'Window'
local Building = require 'Building'
local Text = require 'Text'

local HomeLevelupWnd = Window.Of 'Homeland'
HomeLevelupWnd.modal = true

function HomeLevelupWnd:Init()
  self:OnClick('no', function() self:Close() end)
  self:OnClick('yes', function()
    self:Close()
    self.act()
  end)
end

-- The fields of an offer:
--   title, cost
--   caption: the text of the button
--   brings: what the player gets
--   missing: the name of a missing material, if there is one
--   requirement: what the player has to reach first, if there is anything
--   act: the function that requests the upgrade
function HomeLevelupWnd:Draw(offer)
  self:Child('frame').Text = offer.caption
  local obstacle = offer.requirement or offer.missing and Text('build.missing', offer.missing)
  self:Show { title = offer.title, brings = offer.brings, cost = offer.cost, yes = offer.caption, missing = obstacle or false }
  self:Child('yes').Enabled = not obstacle
  self.act = offer.act
end

-- Called by the game when the player wants to unlock a piece of land. tile: its number
function HomeLevelupWnd:SetHomeArea(_, tile)
  self:Draw(Building.LandOffer(tile))
end

return HomeLevelupWnd
