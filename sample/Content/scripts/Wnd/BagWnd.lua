-- The bag, with the player's figure or an open container beside it.

local Bars = require 'Bars'
local Window = require 'Window'
local LoginFlow = require 'LoginFlow'
local Look = require 'Look'
local Text = require 'Text'
local Items = require 'Items'

local BagWnd = Window.Of 'Bag'

-- The position of the player's feet, and the window's units for one of the figure's.
local feet <const>, size <const> = 268, 58

-- All lists of items. Only one item in them is selected at a time.
local lists <const> = { 'bag', 'chestGoods', 'worn', 'extra' }

function BagWnd:Init()
  self.chosenIn = 'bag'
  self:OnPage('goods', function() self:List() end)
  local function chosen() return self:Chosen().id end
  self:OnClick('use', function() self:Use(self:Chosen()) end, chosen)
  self:OnClick('drop', function()
    if self:Chosen().id then Items.Drop(self:Chosen()) end
  end, chosen)
  self:OnClick('sort', function() Items.Sort(Items.Own()) end)
  self:OnClick('takeAll', function() self:ChangeAll(self.bag.chest.things, function() return true end) end)
  self:OnClick('putSame', function()
    local chest = self.bag.chest
    if chest.isPot then Items.Cook(self.chest) elseif chest.isPost then self:Post() else self:PutSame() end
  end)

  -- Space opens containers, so it also closes them.
  self:OnKey('Space', function() self:Close() end)
  for _, name in ipairs(lists) do self:Serve(name) end
  Items.Follow(self, function() self:Refresh() end)
  self:OnMessage('Server_Cook_Forecast', function(forecast)
    self.food = forecast.food
    if self.chest then self:Refresh() end
  end)
  self:Every(0.5, function()
    if self.chest and self.bag.chest.isPot then self:Show { putSame = { title = self:Work() } } end
  end)
  Bars(self)
  self:OnMessage('Server_Item_Limit_Rsp', function(limit) self:Child('coins').Tooltips = Text('bag.purse', limit.max_limit) end)
  self:OnEvent('LevelMsg_OnCloseContainer', function(unit) self:Closed(unit) end)
  self:OnEvent('OnUnitBaseDestroy', function(unit) self:Closed(unit) end)
end

-- A double click or the button below uses an item. A right click shows everything that can be done with it.
function BagWnd:Serve(name)
  local list = self:Child(name)
  self:OnChoose(name, function(thing)
    self.chosenIn = name
    for _, other in ipairs(lists) do
      if other ~= name then self:Child(other).SelectedIndex = -1 end
    end
    local use = thing.id and Items.Use(thing, self.bag.chest)
    self:Show { use = use and Text(use) or false }
    self:Child('drop').Enabled = not thing.box
  end)
  local function thingOf(event) return self.rows[name][list:GetChildIndex(event.Data) + 1] end
  list:On('onClickItem'):Add(function(event)
    local thing = thingOf(event)
    if Window.IsMeant(list, thing.id) and event.InputEvent.ClickCount == 2 then self:Use(thing) end
  end)
  list:On('onRightClickItem'):Add(function(event)
    local thing = thingOf(event)
    if thing.id then self:Menu(event.Data, Items.Actions(thing, self.bag.chest)) end
  end)
end

-- chest: the id of the container that was opened. Without it, the window shows the player.
function BagWnd:Shown(chest)
  self.chest, self.food, self.chosenIn = chest, nil, 'bag'
  self:Refresh()
  Items.AskForLimit()
end

function BagWnd:Closed(unit)
  if self.chest and (unit == nil or unit == self.chest) then self:Shown(nil) end
end

function BagWnd:Gone()
  if self.chest then Items.Close(self.chest) end
end

function BagWnd:Refresh()
  local own, things = Items.Own(), Items.Boxes()
  local bag = { coins = Items.Coins(), places = Text('bag.places', Items.Count(own), #own), things = things }
  table.move(own, 1, #own, #things + 1, things)
  local chest = self.chest and Items.Chest(self.chest)
  if chest then
    bag.chest = chest
  else
    local worn = Items.Worn()
    bag.player = {
      name = CS.RoleManager.Instance:GetRoleNickName(), look = LoginFlow.Role(),
      worn = { worn[Items.hat], worn[Items.armor] }, extra = { worn[Items.weapon], worn[Items.backpack] },
    }
  end
  self:Draw(bag)
end

-- bag: the slots, each with its item and the item's "kind", and either a container or the player
function BagWnd:Draw(bag)
  local list, place = self.chosenIn, self:Child(self.chosenIn).SelectedIndex + 1
  self.bag = bag
  self:Show { coin = bag.coins ~= nil, coins = bag.coins or false, places = bag.places, beside = bag.chest and 'chest' or 'self' }
  if bag.chest then
    self:Show {
      chestIcon = bag.chest.icon, chestName = bag.chest.name, chestPlaces = bag.chest.places, dishes = bag.chest.dishes or false,
      putSame = not bag.chest.onlyGives and {
        title = bag.chest.isPot and self:Work() or Text(bag.chest.isPost and 'mail.post' or 'bag.putSame'),
      },
    }
    self:Fill('chestGoods', bag.chest.things, Items.Show)
  else
    local me = bag.player
    self:Show { player = me.name, role = me.role or '' }
    for name, bar in pairs(me.bars or {}) do self:Show { [name] = bar } end
    self:Fill('worn', me.worn, Items.Show)
    self:Fill('extra', me.extra, Items.Show)
    if me.look then Look.Stand(self:Child 'figure', me.look, feet, size) end
  end
  self:List()
  if list ~= 'bag' and self.rows[list][place] then self:Choose(list, place) end
end

-- Shows what the pot is making, or what it can make of its contents.
function BagWnd:Work()
  if not self.food or self.food == '' then return Text 'craft.make' end
  local dish, seconds = Text('goods.' .. self.food), Items.Work(self.chest)
  return seconds > 0 and Text('bag.potWorks', dish, seconds) or Text('bag.makes', dish)
end

-- Empty slots are only shown on the page with all items.
function BagWnd:List()
  local goods, shown = self.view:GetController('goods').SelectedPage, {}
  for _, thing in ipairs(self.bag.things) do
    if goods == 'all' or goods == thing.kind then table.insert(shown, thing) end
  end
  local chosen = math.max(self:Child('bag').SelectedIndex + 1, 1)
  self:Fill('bag', shown, Items.Show)
  if shown[1] then self:Choose('bag', math.min(chosen, #shown)) end
end

function BagWnd:Chosen()
  return self.rows[self.chosenIn][self:Child(self.chosenIn).SelectedIndex + 1] or {}
end

function BagWnd:Use(thing)
  local _, act = Items.Use(thing, self.bag.chest)
  if act and thing.id then act(thing) end
end

function BagWnd:ChangeAll(places, fits)
  for _, place in ipairs(places) do
    if place.id and fits(place) then Items.Change(place) end
  end
end

-- Closes the window, because the mailbox does something in the world.
function BagWnd:Post()
  Items.Post(self.bag.chest.things)
  if Items.Count(self.bag.chest.things) > 0 then self:Close() end
end

function BagWnd:PutSame()
  local there = {}
  for _, place in ipairs(self.bag.chest.things) do there[place.name or ''] = true end
  self:ChangeAll(self.bag.things, function(place) return there[place.name] end)
end

return BagWnd
