-- What the player's home produces. The server sends some of it before the main window exists.

local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'
local Items = require 'Items'

-- Today's amount of each item, by its id.
local today = {}

Net.Listen('Server_Today_Home_Res_Count', function(all)
  today = {}
  for _, good in ipairs(all.home_res) do today[good.itemid] = good.num end
end)

Net.Listen('Server_Obtain_Home_Res', function(won)
  today[won.itemid] = (today[won.itemid] or 0) + won.obtain_num
  Notices.Show(Text('home.today', Items.Name(won.itemid), today[won.itemid]))
end)

Net.Listen('Server_Home_Item_Toast', function(gains)
  for _, good in ipairs(gains.toast) do Notices.Show(('%s ×%d'):format(Items.Name(good.id), good.num)) end
end)

-- The kind of activity at home that makes an item plentiful. Its settings name the item and the factor.
local harvests <const> = 1

Net.Listen('Server_Home_Activity', function(news)
  for _, activity in ipairs(news.activities) do
    local good, times = activity.activity_config:match '(%d+),(%d+)'
    if activity.activity_type == harvests then Notices.Show(Text('home.plenty', Items.Name(math.tointeger(good)), times)) end
  end
end)

Net.Listen('Server_Get_HomeBuilding_Speed', function(fed)
  if #fed.list > 0 then Notices.Show(Text('home.faster', #fed.list)) end
end)

-- Guests also receive this message.
Net.Listen('Server_HomebuildingFullNtf', function(full)
  if CS.GameApp.Instance.GameData.CurLevelData.IsMyRoom then Notices.Show(Text('home.full', Text('goods.' .. full.name))) end
end)
