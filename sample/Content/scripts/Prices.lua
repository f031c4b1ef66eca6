-- Prices in the rooms of the dungeon. Above an item for sale are its image and price. Above a trader are the item that they want, and
-- how many they take for a nugget of gold. Prices(window) shows all prices behind everything else in the window.

local Show = require 'Show'

local helper, units = CS.LockWndHelper.Instance, CS.GameApp.Instance.UnitManager
local items = CS.DBManager.Getinstance():GetResitem_templateList()

local gold <const> = '<img src="ui://Resources/gold" width="18" height="18"/>'

return function(wnd)
  local prices = {}

  local function removePrice(id)
    if not prices[id] then return end
    helper:RemoveOne(id, prices[id])
    prices[id]:Dispose()
    prices[id] = nil
  end

  wnd:OnEvent('Roguelike_Shop_Changed', function(sale)
    removePrice(sale.objid)
    if sale.isremove then return end
    local isTrade = sale.icon ~= ''
    local item = items:GetItem(isTrade and sale.icon or units:GetUnitByObjId(sale.objid).Data.Prefab)
    if not item then return end -- a trader, whose wanted item is reported next
    local price = CS.UIPackage.CreateObject('MainWnd', 'Price')
    Show.Values(price, {
      icon = item.Icon,
      title = (isTrade and '×%d = 1 %s' or '%d %s'):format(sale.price, gold),
    })
    if isTrade then price.Width = price.Width + 44 end -- its text is longer
    price.Touchable = false
    price.Pivot, price.PivotAsAnchor = CS.Vector2(0.5, 1), true
    wnd.view:AddChildAt(price, 0)
    prices[sale.objid] = price
    helper:AddOne(sale.objid, price)
  end)
  wnd:OnEvent('OnUnitBaseDestroy', removePrice)
  CS.GameApp.Instance:DispatchEvent 'Roguelike_Shop_Checkd'
end
