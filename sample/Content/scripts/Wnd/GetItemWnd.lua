-- Items that the player has received. The window closes by itself, or with a click.

local Window = require 'Window'

local GetItemWnd = Window.Of 'Task'

-- Events with the amount of each item, by its id.
GetItemWnd.events = { 'GameMsg_GetReward', 'OnGetShopReward', 'OnGetCommonItemReward' }

local seconds <const> = 4

function GetItemWnd:Init()
  local function close() self:Close() end
  self:OnClick('things', close)
  self:OnKey('Escape', close)
  for _, event in ipairs(GetItemWnd.events) do
    self:OnEvent(event, function(counts) self:Give(counts) end)
  end
end

function GetItemWnd:Shown()
  self:Every(seconds, function() self:Close() end, 1)
end

function GetItemWnd:Give(counts)
  local things = {}
  for id, count in pairs(counts) do
    local item = CS.DBManager.Getinstance():GetResitem_template(id)
    if item then table.insert(things, { icon = item.Icon, count = count > 1 and count or nil }) end
  end
  self:Draw(things)
end

function GetItemWnd:Draw(things)
  self:Fill('things', things)
end

return GetItemWnd
