-- Handles the server's messages about what the player's home produces. Some arrive before the main window exists.

local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'
local Items = require 'Items'

-- Today's amount of each item, by its id.
local todaysAmounts = {}

Net.Listen('Server_Today_Home_Res_Count', function(amounts)
  todaysAmounts = {}
  for _, item in ipairs(amounts.home_res) do todaysAmounts[item.itemid] = item.num end
end)

Net.Listen('Server_Obtain_Home_Res', function(gained)
  todaysAmounts[gained.itemid] = (todaysAmounts[gained.itemid] or 0) + gained.obtain_num
  Notices.Show(Text('home.today', Items.Name(gained.itemid), todaysAmounts[gained.itemid]))
end)

Net.Listen('Server_Home_Item_Toast', function(gains)
  for _, item in ipairs(gains.toast) do Notices.Show(('%s × %d'):format(Items.Name(item.id), item.num)) end
end)

-- The kind of activity at home that makes an item plentiful. Its settings name the item and the factor.
local bonusHarvest <const> = 1

-- The settings of the latest bonus that was announced to the player. The server sends them at each arrival.
local announced

Net.Listen('Server_EnterGame_res', function() announced = nil end)

Net.Listen('Server_Home_Activity', function(news)
  for _, activity in ipairs(news.activities) do
    local settings = activity.activity_config
    if activity.activity_type == bonusHarvest and settings ~= announced then
      announced = settings
      local itemId, times = settings:match '(%d+),(%d+)'
      Notices.Show(Text('home.plenty', Items.Name(math.tointeger(itemId)), times))
    end
  end
end)

Net.Listen('Server_Get_HomeBuilding_Speed', function(fertilized)
  if #fertilized.list > 0 then Notices.Show(Text('home.faster', #fertilized.list)) end
end)

-- Guests also receive this message.
Net.Listen('Server_HomebuildingFullNtf', function(full)
  if CS.GameApp.Instance.GameData.CurLevelData.IsMyRoom then Notices.Show(Text('home.full', Text('goods.' .. full.name))) end
end)
