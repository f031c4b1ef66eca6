-- The camp in the dungeon: a stall where players trade what they have found, and a brew that gives talents. DungeonCamp(window) opens
-- the window for each when the player uses it.

local Building = require 'Building'
local Net = require 'Net'
local Text = require 'Text'

local tables, data = CS.DBManager.Getinstance(), CS.GameApp.Instance.GameData

-- The maximum number of talents.
local most <const> = 2

return function(wnd)
  local held = {} -- the talents that the player has, by their ids in the table of buffs

  local function show(shop) uiMgr:OpenWindow('OfferWnd', true, shop) end

  local function read(offer, place)
    local needs = {}
    for _, need in ipairs(offer.require_list) do table.insert(needs, ('%d,%d'):format(need.prefab_id, need.prefab_num)) end
    local cost, missing = Building.Cost(table.concat(needs, ' '))
    local good, count = tables:GetResitem_template(offer.reward_item.prefab_id), offer.reward_item.prefab_num
    local name = Text('goods.' .. good.Name)
    return {
      place = place, icon = good.Icon, title = count > 1 and ('%s ×%d'):format(name, count) or name,
      note = offer.isbuy_prefab and Text 'camp.gone' or cost, state = offer.isbuy_prefab and 'gone' or missing and 'missing' or 'open',
    }
  end

  wnd:OnMessage('Server_Roguelike_Require_Rsp', function(camp)
    local offers = {}
    for place, offer in ipairs(camp.roguelike_require_List) do offers[place] = read(offer, place) end
    show {
      title = Text 'camp.trade', text = Text 'camp.about', offers = offers,
      take = { title = Text 'camp.take', act = function(offer) Net.Send('Client_Roguelike_Require_Req', { ret = offer.place }) end },
      others = camp.Refresh_Day_Times > 0 and {
        title = Text('camp.others', camp.Refresh_Day_Times), act = function() Net.Send 'Client_Roguelike_CampShop_Refresh_Req' end,
      },
    }
  end)

  local function talents(numbers)
    local offers = {}
    for place, number in ipairs(numbers) do
      local row = tables:GetResbuff_status(number)
      offers[place] = { id = number, icon = row.BUFFicon, title = Text(row.TextIDTitle), note = Text('talent.' .. number), state = 'open' }
    end
    return offers
  end

  -- Players with the maximum number of talents choose one to replace.
  local function choose(talent, brew)
    local function ask(old)
      uiMgr:CloseWindow('OfferWnd', true, true)
      Net.Send('Client_Roguelike_Select_Talent', { select_id = talent.id, replace_id = old and old.id, objid = brew })
    end
    if #held < most then return ask() end
    show { title = Text 'camp.talents', text = Text 'camp.replace', offers = talents(held), take = { title = Text 'camp.choose', act = ask } }
  end

  wnd:OnMessage('Server_Roguelike_Select_Talent', function(talent) held = talent.list end)
  wnd:OnMessage('Server_Roguelike_Get_Talent_List', function(brew)
    show {
      title = Text 'camp.talents', text = Text(brew.list[1] and 'camp.taste' or 'camp.tasted'), offers = talents(brew.list),
      take = { title = Text 'camp.choose', act = function(talent) choose(talent, brew.objid) end },
    }
  end)

  -- Sells what the trader in a room asks for, as much as whole nuggets can pay.
  local function sell(trader)
    local good, list, count = trader.Data.Prop:GetPropString(CS.ValueType.PropRlshopNpcNeedItem, ''), {}, 0
    for _, bag in ipairs { CS.bag_type.Inventorybag, CS.bag_type.Extrabag } do
      for _, item in pairs(data.Self.BagData:GetInventory(bag).ItemLst) do
        if item.Prefab == good then
          table.insert(list, { type = bag, slot = item.Index, num = item.Num })
          count = count + item.Num
        end
      end
    end
    local function act() Net.Send('Client_Roguelike_ShopNpc', { list = list, objid = trader.Data.UserObjId }) end
    local forOne = trader.Data.Prop:GetPropUint(CS.ValueType.PropRlshopPrice, 1)
    local nuggets = count // forOne
    if nuggets == 0 then return act() end -- the trader says that it isn't enough
    uiMgr:OpenWindow('QuestionWnd', true, {
      title = Text 'market.title', yes = Text 'market.yes', act = act,
      text = Text('market.sell', nuggets * forOne, Text('goods.' .. good), nuggets, Text 'goods.gold'),
    })
  end

  local bought = {} -- the object that the player is paying for, and the id of the item

  local function buy(ware)
    local price = ware.Data.Prop:GetPropUint(CS.ValueType.PropRlshopPrice, 1)
    uiMgr:OpenWindow('QuestionWnd', true, {
      title = Text 'market.title', yes = Text 'camp.take',
      text = Text('market.sell', price, Text 'goods.gold', 1, Text(ware.Data.Name)),
      act = function()
        bought = { ware = ware.Data.UserObjId, good = tables:GetResitem_templateList():GetItem(ware.Data.Prefab).ID }
        Net.Send('Client_Play_Action_Req', { target_obj_id = bought.ware, action_type = CS.Com_Actions.Buy })
      end,
    })
  end

  wnd:OnMessage('Server_Play_Action_Rsp', function(answer)
    if answer.errorcode ~= 0 or answer.action_type ~= CS.Com_Actions.Buy or answer.obj_id ~= bought.ware then return end
    CS.EventManager.Instance:DispatchQueueEvent('EventNodeGetItemTips', 'shop', { [bought.good] = 1 })
  end)

  local ways = {
    [CS.Com_Actions.Openshop] = function() Net.Send 'Client_Roguelike_Require_Req' end,
    [CS.Com_Actions.Buff] = function() Net.Send 'Client_Roguelike_Get_Talent_List' end,
    [CS.Com_Actions.Give] = sell,
    [CS.Com_Actions.Buy] = buy,
  }
  wnd:OnEvent('UI_Custom_Action_Msg', function(action)
    if ways[action.actionTypes] then ways[action.actionTypes](action.targetUnit) end
  end)
end
