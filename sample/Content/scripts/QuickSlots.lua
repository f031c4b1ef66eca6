-- The player's items at hand, in the main window: the quick keys, the buttons for bag and crafting, and what the player has
-- just received. QuickSlots(window) keeps it all up to date.

local GetItemWnd = require 'Wnd.GetItemWnd'
local Show = require 'Show'
local Text = require 'Text'
local Items = require 'Items'

local keys <const> = { 'Digit4', 'Digit5', 'Digit6', 'Digit7', 'Digit8', 'Digit9' }

-- Seconds that a received item is shown.
local reading <const> = 4

-- Items that can be used replace plain materials, and stay on their key. before: the items until now
local function atHand(before)
  local own, further = Items.Own(), {}
  local found, last = table.move(own, 1, #keys, 1, {}), #keys

  local function take(index, place)
    if not index or Items.Use(found[index]) then return false end
    found[index] = place
    return true
  end

  local function placeBefore(id)
    for index = 1, #keys do
      if before[index] and before[index].id == id then return index end
    end
  end

  for index = #keys + 1, #own do
    local place = own[index]
    if Items.Use(place) and not take(placeBefore(place.id), place) then table.insert(further, place) end
  end
  for _, place in ipairs(further) do
    while last > 0 and not take(last, place) do last = last - 1 end
  end
  return found
end

return function(window)
  local places, gains, shown = {}, {}, {}

  local function use(index)
    local place = places[index]
    local _, act = Items.Use(place or {})
    if act then act(place) end
  end

  local function show()
    places = atHand(places)
    local slots = {}
    for index, key in ipairs(keys) do slots[index] = { place = places[index] or {}, key = { title = key:sub(-1) } } end
    window:Show { hands = true }
    window:Fill('hands.slots', slots, function(row, slot)
      Items.Show(row, slot.place)
      Show.Values(row, { key = slot.key })
    end)
  end

  local function tellGains()
    window:Fill('gains', gains, function(row, gained) Show.Values(row, gained.told) end)
  end

  -- GetItemWnd may already show the item, or do so a moment later.
  local function isShown(kind)
    return shown[kind] and uiMgr:IsShowing 'GetItemWnd'
  end

  local function forget(isOver)
    for place = #gains, 1, -1 do
      if isOver(gains[place]) then table.remove(gains, place) end
    end
    tellGains()
  end

  for _, event in ipairs(GetItemWnd.events) do
    window:OnEvent(event, function(counts)
      shown = {}
      for id in pairs(counts) do
        local item = CS.DBManager.Getinstance():GetResitem_template(id)
        if item then shown[item.Name] = true end
      end
      forget(function(gained) return isShown(gained.kind) end)
    end)
  end

  -- Adds to the amount that is still shown. Otherwise, the items from a whole room would cover the buttons.
  local function gain(things)
    for _, thing in ipairs(things) do
      local kind, count = thing.prefab_name, thing.num
      if not isShown(kind) then
        forget(function(other)
          if other.kind == kind then count = count + other.count end
          return other.kind == kind
        end)
        local gained = { kind = kind, count = count, told = {
          icon = thing.icon_name ~= '' and thing.icon_name or kind, title = ('%s +%d'):format(Text(thing.show_name), count),
        } }
        table.insert(gains, gained)
        window:Every(reading, function() forget(function(other) return other == gained end) end, 1)
      end
    end
    tellGains()
  end

  local function open(name)
    return function()
      if uiMgr:IsShowing(name) then uiMgr:CloseWindow(name, true, true) else uiMgr:OpenWindow(name, true) end
    end
  end

  for name, key in pairs { bag = 'B', craft = 'C' } do
    local toggle = open(name == 'bag' and 'BagWnd' or 'CraftWnd')
    window:Show { [name] = { title = key } }
    window:OnClick(name, toggle)
    window:OnKey(key, toggle)
  end
  for index, key in ipairs(keys) do window:OnKey(key, function() use(index) end) end
  local slots = window:Child 'hands.slots'
  slots:On('onClickItem'):Add(function(event) use(slots:GetChildIndex(event.Data) + 1) end)
  Items.Follow(window, show)
  window:OnMessage('Server_Bag_Ntf', function(notice) gain(notice.addinfo) end)
  window:OnEvent('LevelMsg_OnOpenContainer', function(unit) uiMgr:OpenWindow('BagWnd', true, unit) end)

  show()
end
