-- Items that the player has received. The window closes by itself, or with a click.

local Window = require 'Window'

local GetItemWnd = Window.Of 'Task'

-- Events with the amount of each item, by its id.
GetItemWnd.events = { 'GameMsg_GetReward', 'OnGetShopReward', 'OnGetCommonItemReward' }

local seconds <const> = 4

function GetItemWnd:Init()
  local function close() self:Close() end
  self:OnClick('things', close)
  -- Escape also closes the window in which the player has collected the items.
  self:OnKey('Escape', function()
    close()
    local behind = uiMgr:TopWindow()
    if behind then behind:Close() end
  end)
  for _, event in ipairs(GetItemWnd.events) do
    self:OnEvent(event, function(counts) self:ShowItems(counts) end)
  end
end

-- Stays behind a question until the player has answered it.
local function closeLater(wnd)
  wnd:After(seconds, function()
    if uiMgr:IsShowing 'QuestionWnd' then closeLater(wnd) else wnd:Close() end
  end)
end

function GetItemWnd:Shown()
  local question = uiMgr.open.QuestionWnd
  if question then question.window:BringToFront() end
  closeLater(self)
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
