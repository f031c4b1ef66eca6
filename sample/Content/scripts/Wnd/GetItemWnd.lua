-- Items that the player has received, at the top of the screen. The window closes by itself, and clicks reach what is behind it.

local Banner = require 'Banner'
local Window = require 'Window'

local GetItemWnd = Window.Of 'Task'

-- Events with the amount of each item, by its id.
GetItemWnd.events = { 'GameMsg_GetReward', 'OnGetShopReward', 'OnGetCommonItemReward' }

local seconds <const> = 4

function GetItemWnd:Init()
  self.window.Touchable = false
  self.closeLater = function() self:Close() end
  for _, event in ipairs(GetItemWnd.events) do
    self:OnEvent(event, function(counts) self:ShowItems(counts) end)
  end
end

function GetItemWnd:Shown()
  self.window:SetXY(self.window.X, Banner.top)
  self:After(seconds, self.closeLater)
end

function GetItemWnd:ShowItems(counts)
  local items = {}
  for id, count in pairs(counts) do
    local item = CS.DBManager.Getinstance():GetResitem_template(id)
    if item then table.insert(items, { icon = item.Icon, count = count > 1 and count or nil }) end
  end
  self:Draw(items)
end

function GetItemWnd:Draw(items)
  self:Fill('things', items)
end

return GetItemWnd
