-- The quick keys in the main window, the buttons of bag and crafting, and what the player has just received. QuickSlots(window) keeps it
-- all up to date.

local json = require 'rapidjson'
local GetItemWnd = require 'Wnd.GetItemWnd'
local LoginFlow = require 'LoginFlow'
local Show = require 'Show'
local Text = require 'Text'
local Items = require 'Items'

local keys <const> = { 'Digit4', 'Digit5', 'Digit6', 'Digit7', 'Digit8', 'Digit9' }

-- Seconds for which a received item is shown.
local reading <const> = 4

local function indexOf(names, name)
  for index = 1, #keys do
    if names[index] == name then return index end
  end
end

-- Returns the item on each key. Items keep their key, even while the player holds them or has none left. Without a free key, new items
-- replace one that the player no longer has.
-- names: the name of the item on each key, or ''
local function atHand(names)
  local own, found = Items.Own(), {}
  table.insert(own, 1, Items.Worn()[Items.weapon])
  for _, place in ipairs(own) do
    if place.id and not found[place.name] then found[place.name] = place end
  end
  for _, place in ipairs(own) do
    if Items.Use(place) and not indexOf(names, place.name) then
      local free = indexOf(names, '')
      for index = 1, #keys do
        if not free and not found[names[index]] then free = index end
      end
      if free then names[free] = place.name end
    end
  end
  local places = {}
  for index = 1, #keys do places[index] = found[names[index]] or {} end
  return places
end

return function(window)
  local places, gains, shown = {}, {}, {}
  local role = LoginFlow.CurrentRole()
  local saved = 'keys ' .. (role and role.role_id or '')
  local names = json.decode(CS.Preferences.GetText(saved, '["","","","","",""]'))

  local function use(index)
    local place = places[index]
    local _, act = Items.Use(place or {})
    if act then act(place) end
  end

  local function show()
    places = atHand(names)
    CS.Preferences.Set(saved, json.encode(names))
    local slots = {}
    for index, key in ipairs(keys) do slots[index] = { index = index, key = { title = key:sub(-1) } } end
    window:Show { hands = true }
    window:Fill('hands.slots', slots, function(row, slot)
      Items.Show(row, places[slot.index], function(item)
        if item.box then return end
        if item.bag == Items.chest then Items.Change(item) end
        local before = indexOf(names, item.name)
        if before then names[before] = names[slot.index] end
        names[slot.index] = item.name
        show()
      end)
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
