-- What the player has at hand, in the main window: the first places of his bag, the ways to bag and crafting, and what he has
-- just got. Hands(window) keeps it all up to date.

local Show = require 'Show'
local Text = require 'Text'
local Things = require 'Things'

-- The places of the bag that keys use.
local keys <const> = { 'Digit4', 'Digit5', 'Digit6', 'Digit7', 'Digit8', 'Digit9' }

-- So many seconds one reads what he got.
local reading <const> = 4

return function(window)
  local places, gains = {}, {}

  local function use(index)
    local place = places[index]
    local _, act = Things.Use(place or {})
    if act then act(place) end
  end

  local function show()
    places = Things.Own()
    local slots = {}
    for index, key in ipairs(keys) do slots[index] = { place = places[index] or {}, key = { title = key:sub(-1) } } end
    window:Show { hands = true }
    window:Fill('hands.slots', slots, function(row, slot)
      Things.Show(row, slot.place)
      Show.Values(row, { key = slot.key })
    end)
  end

  local function tellGains()
    window:Fill('gains', gains)
  end

  local function gain(things)
    for _, thing in ipairs(things) do
      local told = { icon = thing.icon_name ~= '' and thing.icon_name or thing.prefab_name,
        title = ('%s +%d'):format(Text(thing.show_name), thing.num) }
      table.insert(gains, told)
      window:Every(reading, function()
        table.remove(gains, 1)
        tellGains()
      end, 1)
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
  Things.Follow(window, show)
  window:HearMessage('Server_Bag_Ntf', function(notice) gain(notice.addinfo) end)
  window:Hear('LevelMsg_OnOpenContainer', function(unit) uiMgr:OpenWindow('BagWnd', true, unit) end)

  show()
end
