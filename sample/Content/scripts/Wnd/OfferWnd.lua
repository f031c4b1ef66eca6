-- A list of offers. The player chooses one if they can pay for it.

local Window = require 'Window'
local Show = require 'Show'

local OfferWnd = Window.Of 'Dungeon'
OfferWnd.modal = true

function OfferWnd:Init()
  self:OnChoose('offers', function(offer)
    self.offer = offer
    self:Child('take').Enabled = offer.state == 'open'
  end)
  self:OnClick('take', function() self.take(self.offer) end)
  self:OnKey('Enter', function()
    if self:Child('take').Enabled then self.take(self.offer) end
  end)
  self:OnClick('others', function() self.others() end)
end

-- shop: its title, a text, the offers and two buttons. "take" accepts the chosen offer. "others" is optional and requests new offers.
-- Each button has a title and the function "act".
function OfferWnd:Draw(shop)
  self.take, self.others = shop.take.act, shop.others and shop.others.act
  self:Child('frame').Text = shop.title
  self:Show { text = shop.text, take = shop.take.title, others = shop.others and shop.others.title or false }
  self:Fill('offers', shop.offers, function(row, offer)
    Show.Values(row, { icon = offer.icon, title = offer.title, note = offer.note, state = offer.state })
  end)
  self:Child('take').Enabled = false -- nothing is chosen for the player: they could take it by accident, with a key or a second click
end

return OfferWnd
