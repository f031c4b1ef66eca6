-- The bag, with the player's figure or an open container beside it.

local Bars = require 'Bars'
local Window = require 'Window'
local Look = require 'Look'
local Presses = require 'Presses'
local Text = require 'Text'
local Items = require 'Items'

local BagWnd = Window.Of 'Bag'

-- The position of the player's feet, and the scale of the figure.
local feet <const>, size <const> = 268, 58

-- All lists of items. Only one item in them is selected at a time.
local lists <const> = { 'bag', 'chestGoods', 'worn', 'extra' }

function BagWnd:Init()
  self.selectedList = 'bag'
  self:OnPage('goods', 'bag', function() self:ShowItems() end)
  self:OnClick('use', function() self:Use(self:SelectedItem()) end)
  self:OnClick('drop', function()
    if self:SelectedItem().id then Items.Drop(self:SelectedItem()) end
  end)
  self:OnClick('sort', function() Items.Sort(Items.Own()) end)
  self:OnClick('takeAll', function() self:TransferAll(self.bag.chest.things, function() return true end) end)

  -- The same button starts cooking or sends the mail, depending on the container.
  self:OnClick('putSame', function()
    local chest = self.bag.chest
    if chest.isPot then Items.Cook(self.chest) elseif chest.isMailbox then self:SendMailbox() else self:PutSame() end
  end)

  -- Space opens containers, so it also closes them.
  self:OnKey('Space', function() self:Close() end)
  for _, name in ipairs(lists) do self:ConnectList(name) end
  Items.OnChange(self, function() self:Refresh() end)
  self:OnMessage('Server_Cook_Forecast', function(forecast)
    self.food = forecast.food
    if self.chest then self:Refresh() end
  end)
  self:OnProperty(0, CS.ValueType.PropSullbeckCookCurrent, function()
    if self.chest and self.bag.chest.isPot then self:ShowCooking() end
  end)
  Bars(self)
  self:OnMessage('Server_Item_Limit_Rsp', function(limit) self:Child('coins').Tooltips = Text('bag.purse', limit.max_limit) end)
  self:OnEvent('LevelMsg_OnCloseContainer', function(unit) self:ContainerClosed(unit) end)
  self:OnEvent('OnUnitBaseDestroy', function(unit) self:ContainerClosed(unit) end)
end

-- A double click or the button below uses an item. A right click shows everything that can be done with it.
function BagWnd:ConnectList(name)
  local list = self:Child(name)
  self:OnChoose(name, function(item)
    self.selectedList = name
    for _, other in ipairs(lists) do
      if other ~= name then self:Child(other).SelectedIndex = -1 end
    end
    local use = item.id and Items.UsualAction(item, self.bag.chest)
    self:Show { use = use and Text(use) or false }
    self:Child('drop').Enabled = not item.box -- boxes can only be opened
  end)
  local function itemOf(event) return self.rows[name][list:GetChildIndex(event.Data) + 1] end
  local clicked
  self:CountEachClick(name)
  list:On('onClickItem'):Add(function(event)
    local item, previous = itemOf(event), clicked
    clicked = item.id
    if event.InputEvent.ClickCount == 2 and clicked == previous then self:Use(item) end
  end)
  list:On('onRightClickItem'):Add(function(event)
    local item = itemOf(event)
    if item.id then self:Menu(event.Data, Items.Actions(item, self.bag.chest)) end
  end)
end

-- chest: the id of the container that was opened. Without it, the window shows the player.
function BagWnd:Shown(chest)
  if chest ~= self.chest then self.food = nil end
  self.chest, self.selectedList = chest, 'bag'
  if chest then Presses.IgnoreRepetition() end
  self:Refresh()
  Items.RequestCoinLimit()
end

-- A window that was opened for a container closes with it, for example when the player walks away.
function BagWnd:ContainerClosed(unit)
  if not self.chest or unit and unit ~= self.chest then return end
  self.chest = nil -- the server has already closed it
  self.interrupts = true -- the player may be about to click in it
  self:Close()
end

function BagWnd:Disposed()
  if self.chest then Items.CloseContainer(self.chest) end
end

function BagWnd:Refresh()
  local own, things = Items.Own(), Items.Boxes()
  local gifts = #things
  table.move(own, 1, #own, #things + 1, things)

  -- Gifts replace the last empty slots. Otherwise, the bag would look larger than it is.
  for index = #things, 1, -1 do
    if gifts > 0 and not things[index].id then
      table.remove(things, index)
      gifts = gifts - 1
    end
  end
  local bag = { coins = Items.Coins(), places = Text('bag.places', Items.Count(things), #things), things = things }
  local chest = self.chest and Items.Chest(self.chest)
  if chest then
    bag.chest = chest
  else
    local worn = Items.Worn()
    bag.player = {
      name = CS.RoleManager.Instance:GetRoleNickName(), unit = CS.GameApp.Instance.UnitManager.Self,
      worn = { worn[Items.hat], worn[Items.armor] }, extra = { worn[Items.weapon], worn[Items.backpack] },
    }
  end
  self:Draw(bag)
end

-- bag: "things" are its slots, with their items. Beside them, the window shows either "chest", a container, or "player".
function BagWnd:Draw(bag)
  local list, index = self.selectedList, self:Child(self.selectedList).SelectedIndex + 1
  self.bag = bag
  self:Show { coin = bag.coins ~= nil, coins = bag.coins or false, places = bag.places, beside = bag.chest and 'chest' or 'self' }
  if bag.chest then
    local isMailbox = bag.chest.isMailbox
    self:Show {
      chestIcon = bag.chest.icon, chestName = bag.chest.name, chestPlaces = bag.chest.places, dishes = bag.chest.dishes or false,
      putSame = not bag.chest.isTakeOnly and { title = Text(isMailbox and 'bag.mail' or 'bag.putSame') },
    }
    self:Child('putSame').Enabled = not isMailbox or Items.Count(bag.chest.things) > 0
    self:Child('putSame').Tooltips = bag.chest.isPot and '' or Text(isMailbox and 'bag.mailTip' or 'bag.putSameTip')
    if bag.chest.isPot then self:ShowCooking() end
    self:Fill('chestGoods', bag.chest.things, Items.Show)
  else
    local me = bag.player
    self:Show { player = me.name, role = me.role or '' }
    for name, bar in pairs(me.bars or {}) do self:Show { [name] = bar } end
    self:Fill('worn', me.worn, Items.Show)
    self:Fill('extra', me.extra, Items.Show)
    local figure = self:Child 'figure'
    if me.unit then
      Look.ShowUnit(figure, me.unit, 'idle_loop', feet, size)
    elseif me.look then
      Look.ShowFigure(figure, me.look, feet, size)
    end
  end
  self:ShowItems()
  if list ~= 'bag' and self.rows[list][index] then self:Choose(list, index) end
end

-- Shows what the pot is making, or what it can make of its contents. Players may put something in and click on the button before the
-- server has reported the new contents, so the button doesn't depend on them.
function BagWnd:ShowCooking()
  local text, seconds = Text(self.bag.chest.isForFood and 'bag.cook' or 'craft.make'), 0
  if self.food and self.food ~= '' then
    local dish = Text('goods.' .. self.food)
    seconds = Items.RemainingCookingTime(self.chest)
    text = seconds > 0 and Text('bag.potWorks', dish, seconds) or Text('bag.makes', text, dish)
  end
  self:Show { putSame = { title = text }, dishes = seconds > 0 and text or self.bag.chest.dishes }
  self:Child('putSame').Enabled = seconds == 0
end

-- Empty slots are only shown on the page with all items.
function BagWnd:ShowItems()
  local goods, shown = self.view:GetController('goods').SelectedPage, {}
  for _, item in ipairs(self.bag.things) do
    if goods == 'all' or goods == item.kind then table.insert(shown, item) end
  end
  local list, before = self:Child 'bag', self.rows.bag or {}
  local index = list.SelectedIndex + 1
  self:Fill('bag', shown, Items.Show)
  if self.selectedList ~= 'bag' then return end
  if before[1] and (not before[index] or self:IsUsedUp(before[index])) then
    -- If this selected the next item, the button would suddenly do something else.
    list.SelectedIndex = -1
    self:Show { use = false }
  elseif shown[1] then
    self:Choose('bag', math.min(math.max(index, 1), #shown))
  end
end

function BagWnd:IsUsedUp(slot)
  for _, item in ipairs(self.bag.things) do
    if item.id == slot.id then return false end
  end
  return slot.id ~= nil
end

function BagWnd:SelectedItem()
  return self.rows[self.selectedList][self:Child(self.selectedList).SelectedIndex + 1] or {}
end

function BagWnd:Use(item)
  local _, act = Items.UsualAction(item, self.bag.chest)
  if act and item.id then act(item) end
end

function BagWnd:TransferAll(slots, matches)
  for _, slot in ipairs(slots) do
    if slot.id and matches(slot) then Items.MoveOrEquip(slot) end
  end
end

-- Closes the window, so that the player sees what the mailbox does.
function BagWnd:SendMailbox()
  Items.Mail(self.bag.chest.things)
  if Items.Count(self.bag.chest.things) > 0 then self:Close() end
end

function BagWnd:PutSame()
  local inChest = {}
  for _, slot in ipairs(self.bag.chest.things) do inChest[slot.name or ''] = true end
  self:TransferAll(self.bag.things, function(slot) return inChest[slot.name] end)
end

return BagWnd
