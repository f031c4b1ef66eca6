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
  self:Every(0.25, function() self:UpdatePosition() end)
end

function GetItemWnd:Shown()
  self:UpdatePosition()
  self:After(seconds, self.closeLater)
end

-- Covers at most the title of a modal window, whose short messages are below it.
function GetItemWnd:UpdatePosition()
  local topWindow = uiMgr:TopWindow()
  self.window:SetXY(self.window.X, topWindow and topWindow.modal and 0 or Banner.top)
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
