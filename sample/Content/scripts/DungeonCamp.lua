-- The camp in the dungeon: a stall where players trade what they have found, and a brew that gives talents. After
-- DungeonCamp(mainWindow), each of them opens a list of offers when the player uses it.

local Building = require 'Building'
local Limit = require 'Limit'
local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'

local tables, data = CS.DBManager.Getinstance(), CS.GameApp.Instance.GameData

-- The ids of the player's talents in the table of buffs. The server sends them before the window exists.
local talentsOwned = {}

Net.Listen('Server_Roguelike_Select_Talent', function(talent) talentsOwned = talent.list end)

return function(wnd)
  local function openShop(shop) uiMgr:OpenWindow('OfferWnd', true, shop) end

  local function describeOffer(offer, index)
    local needs = {}
    for _, need in ipairs(offer.require_list) do table.insert(needs, ('%d,%d'):format(need.prefab_id, need.prefab_num)) end
    local cost, missing = Building.Cost(table.concat(needs, ' '))
    local reward, count = tables:GetResitem_template(offer.reward_item.prefab_id), offer.reward_item.prefab_num
    local name = Text('goods.' .. reward.Name)
    return {
      place = index, icon = reward.Icon, title = count > 1 and ('%s × %d'):format(name, count) or name,
      note = offer.isbuy_prefab and Text 'camp.gone' or cost, state = offer.isbuy_prefab and 'gone' or missing and 'missing' or 'open',
    }
  end

  wnd:OnMessage('Server_Roguelike_Require_Rsp', function(camp)
    local offers = {}
    for index, offer in ipairs(camp.roguelike_require_List) do offers[index] = describeOffer(offer, index) end
    openShop {
      title = Text 'camp.trade', text = Text 'camp.about', offers = offers,
      take = { title = Text 'camp.take', act = function(offer) Net.Send('Client_Roguelike_Require_Req', { ret = offer.place }) end },
      others = camp.Refresh_Day_Times > 0 and {
        title = Text('camp.others', camp.Refresh_Day_Times), act = function() Net.Send 'Client_Roguelike_CampShop_Refresh_Req' end,
      },
    }
  end)

  local function offerTalents(talentIds)
    local offers = {}
    for index, talentId in ipairs(talentIds) do
      local row = tables:GetResbuff_status(talentId)
      offers[index] = {
        id = talentId, icon = row.BUFFicon, title = Text(row.TextIDTitle), note = Text('talent.' .. talentId), state = 'open',
      }
    end
    return offers
  end

  -- Players with the maximum number of talents choose one to replace.
  local function chooseTalent(talent, brew)
    local function ask(old)
      uiMgr:CloseWindow('OfferWnd', true, true)
      Net.Send('Client_Roguelike_Select_Talent', { select_id = talent.id, replace_id = old and old.id, objid = brew })
    end
    if #talentsOwned < Limit 'Talents' then return ask() end
    openShop {
      title = Text 'camp.talents', text = Text 'camp.replace', offers = offerTalents(talentsOwned),
      take = { title = Text 'camp.choose', act = ask },
    }
  end

  wnd:OnMessage('Server_Roguelike_Get_Talent_List', function(brew)
    openShop {
      title = Text 'camp.talents', text = Text(brew.list[1] and 'camp.taste' or 'camp.tasted'), offers = offerTalents(brew.list),
      take = { title = Text 'camp.choose', act = function(talent) chooseTalent(talent, brew.objid) end },
    }
  end)

  local acceptTrade -- what the latest question about a trade does if the player agrees

  local function askToTrade(question)
    acceptTrade = question.act
    uiMgr:OpenWindow('QuestionWnd', true, question)
  end

  -- Traders and their goods stay in the previous room.
  wnd:OnEvent('Roguelike_On_Room_Enter', function()
    local question = uiMgr.open.QuestionWnd
    if question and question.act == acceptTrade then question:Close() end
  end)

  -- Sells the item that a trader wants, for as many whole nuggets of gold as the player's items are worth.
  local function sellToTrader(trader)
    local itemName, list, count = trader.Data.Prop:GetPropString(CS.ValueType.PropRlshopNpcNeedItem, ''), {}, 0
    for _, bag in ipairs { CS.bag_type.Inventorybag, CS.bag_type.Extrabag } do
      for _, item in pairs(data.Self.BagData:GetInventory(bag).ItemLst) do
        if item.Prefab == itemName then
          table.insert(list, { type = bag, slot = item.Index, num = item.Num })
          count = count + item.Num
        end
      end
    end
    local function sendItems() Net.Send('Client_Roguelike_ShopNpc', { list = list, objid = trader.Data.UserObjId }) end
    local itemsPerNugget = trader.Data.Prop:GetPropUint(CS.ValueType.PropRlshopPrice, 1)
    local nuggets = count // itemsPerNugget
    if nuggets == 0 then return sendItems() end -- the trader says that it isn't enough
    askToTrade {
      title = Text 'market.title', yes = Text 'market.yes', act = sendItems,
      text = Text('market.sell', nuggets * itemsPerNugget, Text('goods.' .. itemName), nuggets, Text 'goods.gold'),
    }
  end

  local purchase = {} -- the object that the player is paying for, and the id of the item

  local function buyItem(product)
    local price = product.Data.Prop:GetPropUint(CS.ValueType.PropRlshopPrice, 1)
    local function buy()
      if not product.Alive then return Notices.Show(Text 'camp.gone') end -- somebody else was faster
      purchase = { unit = product.Data.UserObjId, item = tables:GetResitem_templateList():GetItem(product.Data.Prefab).ID }
      Net.Send('Client_Play_Action_Req', { target_obj_id = purchase.unit, action_type = CS.Com_Actions.Buy })
    end
    if data.Self.BagData:FindItem 'gold' < price then return buy() end -- the server says that it isn't enough
    askToTrade {
      title = Text 'market.title', yes = Text 'camp.take', act = buy,
      text = Text('market.sell', price, Text 'goods.gold', 1, Text(product.Data.Name)),
    }
  end

  wnd:OnMessage('Server_Play_Action_Rsp', function(response)
    if response.errorcode ~= 0 or response.action_type ~= CS.Com_Actions.Buy or response.obj_id ~= purchase.unit then return end
    CS.EventManager.Instance:DispatchQueueEvent('EventNodeGetItemTips', 'shop', { [purchase.item] = 1 })
  end)

  local handlers = {
    [CS.Com_Actions.Openshop] = function() Net.Send 'Client_Roguelike_Require_Req' end,
    [CS.Com_Actions.Buff] = function() Net.Send 'Client_Roguelike_Get_Talent_List' end,
    [CS.Com_Actions.Give] = sellToTrader,
    [CS.Com_Actions.Buy] = buyItem,
  }
  wnd:OnEvent('UI_Custom_Action_Msg', function(action)
    if handlers[action.actionTypes] then handlers[action.actionTypes](action.targetUnit) end
  end)
end
