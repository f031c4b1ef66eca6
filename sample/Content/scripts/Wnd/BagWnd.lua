-- The bag, and beside it the player himself or what he has opened: a chest, a pot, somebody's hands.

local Window = require 'Window'
local Look = require 'Look'

local BagWnd = Window.Of 'Bag'

-- Where the player's feet stand, and so many of the window's units for one of the figure's.
local feet <const>, size <const> = 268, 58

function BagWnd:Init()
  self:OnPage('goods', function() self:List() end)
  self:OnChoose('bag', function(thing) self:Show { use = thing.use or false } end)
  self:Child('bag'):On('onRightClickItem'):Add(function(event)
    local list = self:Child 'bag'
    local thing = self.rows.bag[list:GetChildIndex(event.Data) + 1]
    if thing.actions then self:Menu(event.Data, thing.actions) end
  end)
end

-- bag: its places, each with the thing in it and of which "kind" that is, the coins, and a chest or the player himself
function BagWnd:Draw(bag)
  self.bag = bag
  self:Show { coins = bag.coins, places = bag.places, beside = bag.chest and 'chest' or 'self' }
  if bag.chest then
    self:Show { chestIcon = bag.chest.icon, chestName = bag.chest.name, chestPlaces = bag.chest.places, chestGoods = bag.chest.things }
  else
    local me = bag.player
    self:Show {
      player = me.name, role = me.role, worn = me.worn, extra = me.extra, health = me.health, hunger = me.hunger, mind = me.mind,
    }
    Look.Stand(self:Child 'figure', me.look, feet, size)
  end
  self:List()
end

-- Empty places are shown among all things only.
function BagWnd:List()
  local goods, shown = self.view:GetController('goods').SelectedPage, {}
  for _, thing in ipairs(self.bag.things) do
    if goods == 'all' or goods == thing.kind then table.insert(shown, thing) end
  end
  self:Fill('bag', shown)
  if shown[1] then self:Choose('bag', 1) end
end

return BagWnd
