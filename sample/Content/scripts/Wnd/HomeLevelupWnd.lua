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

-- offer: what the player gets, what it unlocks, its cost, the missing material or level, and the function that requests it
function HomeLevelupWnd:Draw(offer)
  self:Child('frame').Text = offer.does
  local lacks = offer.early or offer.missing and Text('build.missing', offer.missing)
  self:Show { title = offer.title, brings = offer.brings, cost = offer.cost, yes = offer.does, missing = lacks or false }
  self:Child('yes').Enabled = not lacks
  self.act = offer.act
end

-- Called by the game for land next to the player's land. tile: the number of this land
function HomeLevelupWnd:SetHomeArea(_, tile)
  self:Draw(Building.LandOffer(tile))
end

return HomeLevelupWnd
