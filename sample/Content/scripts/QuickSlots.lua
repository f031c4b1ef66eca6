-- The quick keys in the main window, the buttons of bag and crafting, and the items that the player has just received.
-- QuickSlots(window) keeps them up to date.

local json = require 'rapidjson'
local GetItemWnd = require 'Wnd.GetItemWnd'
local LoginFlow = require 'LoginFlow'
local Show = require 'Show'
local Text = require 'Text'
local Items = require 'Items'

local keys <const> = { 'Digit4', 'Digit5', 'Digit6', 'Digit7', 'Digit8', 'Digit9' }

-- Seconds for which a received item is shown.
local noticeTime <const> = 4

-- owned: if given, a key whose item isn't in it counts, too
local function indexOf(names, name, owned)
  for index = 1, #keys do
    if names[index] == name or owned and not owned[names[index]] then return index end
  end
end

-- Returns the slot with each key's item (a "place", see Items.lua), or {} if there is none. Items keep their key, even while the player
-- holds them. If there is none left, a new item may take its key.
-- names: the name of the item on each key, or ''. New items are added to it.
local function assignKeys(names)
  local own, found = Items.Own(), {}
  table.insert(own, 1, Items.Worn()[Items.weapon])
  for _, place in ipairs(own) do
    if place.id and not found[place.name] then found[place.name] = place end
  end
  for _, place in ipairs(own) do
    local free = indexOf(names, '') or indexOf(names, '', found) -- or else the key of an item that is gone
    if free and Items.UsualAction(place) and not indexOf(names, place.name) then names[free] = place.name end
  end
  local places = {}
  for index = 1, #keys do places[index] = found[names[index]] or {} end
  return places
end

return function(window)
  local places, notices, namesInWindow = {}, {}, {}
  local role = LoginFlow.CurrentRole()
  local preference = 'keys ' .. (role and role.role_id or '')
  local names = json.decode(CS.Preferences.GetText(preference, '["","","","","",""]'))

  local function useKey(index)
    local place = places[index] or {}
    local _, use = Items.UsualAction(place)
    if use and place.bag ~= Items.worn then use(place) end -- players who press the key again still want the tool in their hand
  end

  local function drawKeys()
    places = assignKeys(names)
    CS.Preferences.Set(preference, json.encode(names))
    local slots = {}
    for index, key in ipairs(keys) do slots[index] = { index = index, key = { title = key:sub(-1) } } end
    window:Show { hands = true }
    window:Fill('hands.slots', slots, function(row, slot)
      Items.Show(row, places[slot.index], function(item)
        if item.box then return end -- loot boxes can't be on a key
        if item.bag == Items.chest then Items.MoveOrEquip(item) end
        local oldIndex = indexOf(names, item.name)
        if oldIndex then names[oldIndex] = names[slot.index] end
        names[slot.index] = item.name
        drawKeys()
      end)
      Show.Values(row, { key = slot.key, held = places[slot.index].bag == Items.worn })
    end)
  end

  local function drawNotices()
    window:Fill('gains', notices, function(row, notice) Show.Values(row, notice.values) end)
  end

  -- GetItemWnd may already show the item, or do so a moment later.
  local function isInWindow(name)
    return namesInWindow[name] and uiMgr:IsShowing 'GetItemWnd'
  end

  local function removeNotices(matches)
    for index = #notices, 1, -1 do
      if matches(notices[index]) then table.remove(notices, index) end
    end
    drawNotices()
  end

  for _, event in ipairs(GetItemWnd.events) do
    window:OnEvent(event, function(counts)
      namesInWindow = {}
      for id in pairs(counts) do
        local item = CS.DBManager.Getinstance():GetResitem_template(id)
        if item then namesInWindow[item.Name] = true end
      end
      removeNotices(function(notice) return isInWindow(notice.name) end)
    end)
  end

  -- If an older notice about the same item is still shown, the new one replaces it and shows the total. Otherwise, many notices would
  -- cover the buttons.
  local function addNotices(items)
    for _, item in ipairs(items) do
      local name, count = item.prefab_name, item.num
      if not isInWindow(name) then
        removeNotices(function(other)
          if other.name == name then count = count + other.count end
          return other.name == name
        end)
        local notice = { name = name, count = count, values = {
          icon = item.icon_name ~= '' and item.icon_name or name, title = ('%s +%d'):format(Text(item.show_name), count),
        } }
        table.insert(notices, notice)
        window:After(noticeTime, function() removeNotices(function(other) return other == notice end) end)
      end
    end
    drawNotices()
  end

  window:Show { bag = { title = 'B' }, craft = { title = 'C' } }
  window:OnButtonOrKey('bag', 'B', 'BagWnd')
  window:OnButtonOrKey('craft', 'C', 'CraftWnd')
  for index, key in ipairs(keys) do window:OnKey(key, function() useKey(index) end) end
  local slots = window:Child 'hands.slots'
  slots:On('onClickItem'):Add(function(event) useKey(slots:GetChildIndex(event.Data) + 1) end)
  Items.OnChange(window, drawKeys)
  window:OnMessage('Server_Bag_Ntf', function(message) addNotices(message.addinfo) end)

  -- The player may have opened the map on the way to the container. It must not cover the map.
  window:OnEvent('LevelMsg_OnOpenContainer', function(unit)
    local top = uiMgr:TopWindow()
    if top and top.window.Modal then Items.CloseContainer(unit) else uiMgr:OpenWindow('BagWnd', true, unit) end
  end)

  drawKeys()
end
