-- The base of all windows. A window is a script in the folder "Wnd" with the name of its component in a UI package:
--
--   local PeopleWnd = Window.Of 'People'        -- the package
--
--   function PeopleWnd:Init()                   -- called once, when the window is created
--     self:OnClick('greet', function() Net.Send('Client_Greet') end)
--     self:OnKey('G', function() Net.Send('Client_Greet') end)
--     self:OnChoose('people', function(person) print(person.title) end)
--   end
--
--   function PeopleWnd:Draw(room)               -- shows a plain table of values
--     self:Show { title = room.name, count = #room.people }
--     self:Fill('people', room.people)
--   end
--
--   return PeopleWnd
--
-- To open it, call uiMgr:OpenWindow('PeopleWnd', true, room). Everything that it registers with the functions below ends when it
-- closes. It closes when the player leaves the room, unless it sets "outlivesLevels". If it can open while the player does something
-- else, it sets "interrupts", so that it isn't used by accident. To see it without servers, put example data into
-- PeopleWndExample.lua beside it: see Example.lua.

local SafeCall = require 'SafeCall'
local Net = require 'Net'
local Presses = require 'Presses'
local Show = require 'Show'

local events, stage = CS.LuaEventHelper.Instance, CS.Stage.Instance

local Window = {}
Window.__index = Window

function Window.Of(package)
  local class = setmetatable({ package = package }, Window)
  class.__index = class
  return class
end

-- Windows can replace these functions. Disposed is called when the window was disposed.
function Window:Init() end
function Window:Hidden() end
function Window:Disposed() end

-- Shows the values. By default, each is shown in the part with its name.
function Window:Draw(values)
  self:Show(values)
end

-- Called each time the window opens, with the arguments of uiMgr:OpenWindow.
function Window:Shown(values)
  if values then self:Draw(values) end
end

-- Called when the language has changed. Windows replace this function if Shown changes more than what is drawn.
function Window:Refresh()
  self:Shown(table.unpack(self.arguments, 1, self.arguments.n))
end

-- A window that is still fading out must not close the next one with the same name.
function Window:Close()
  if uiMgr.open[self.name] == self then uiMgr:CloseWindow(self.name, true, true) end
end

-- Calls a function. Errors are logged with the name of the window.
function Window:Call(callback, ...)
  return SafeCall(self.name, callback, ...)
end

-- Returns a part of the window by name. "list.title" is a part of a part.
function Window:Child(name)
  return self.view:GetChild(name) or error(self.name .. " has no '" .. name .. "'", 2)
end

-- Shows values in the parts with their names: see Show.lua.
function Window:Show(values)
  Show.Values(self.view, values)
end

-- Shows a list with a row for each table of values. By default, each value is shown in the part of the row with its name. If there are
-- values without a part, such as an id, pass a function show(row, values).
function Window:Fill(name, values, show)
  self.rows[name] = values
  Show.Rows(self:Child(name), values, show)
end

-- Calls back when a row is chosen, with its values and its index.
function Window:OnChoose(name, callback)
  self.choices[name] = callback
  local list = self:Child(name)
  list:On('onClickItem'):Add(function(event) self:Choose(name, list:ChildIndexToItemIndex(list:GetChildIndex(event.Data)) + 1) end)
end

-- Chooses a row as if the player had clicked on it.
function Window:Choose(name, index)
  self:Child(name).SelectedIndex = index - 1
  if self.choices[name] then self:Call(self.choices[name], self.rows[name][index], index) end
end

-- Calls back when a button is clicked. A double click counts as one click.
function Window:OnClick(name, callback)
  self:Child(name).OnClick:Add(function(event) self:Call(callback, event) end)
end

-- Calls back for each click, however fast: for buttons that players click repeatedly, to change an amount or to turn pages.
function Window:OnEachClick(name, callback)
  self:CountEachClick(name)
  self:OnClick(name, callback)
end

-- Lets both clicks of a double click count, for example in a list where a double click uses an item.
function Window:CountEachClick(name)
  self:Child(name).OnTouchBegin:Add(function() Presses.isSecondClick = false end)
end

-- Calls back when the page of a controller changes, with the name of the page. list: the list that shows the page
function Window:OnPage(name, list, callback)
  local controller = self.view:GetController(name)
  controller.OnChanged:Add(function()
    self:Call(callback, controller.SelectedPage)
    self:ScrollToChosen(list)
  end)
end

-- Shows the start of a list, and its selected row.
function Window:ScrollToChosen(name)
  local list = self:Child(name)
  list.ScrollPane:SetPosition(CS.Vector2(0, 0))
  list:ScrollToView(list.SelectedIndex)
end

-- Lets the player type in the first empty field. Windows that players open to write call this when they open. Otherwise, the first letters
-- would be lost, or close the window. Returns whether a field is empty.
function Window:FocusEmpty(fields)
  for _, name in ipairs(fields) do
    local field = self:Child(name)
    if field.Text == '' then
      field:RequestFocus()
      return true
    end
  end
  return false
end

-- Calls back when a key is pressed and no window above uses it: 'B', 'Digit1', 'Space', as in CS.Key. If the callback returns a
-- function, that is called when the key is released. By default, Escape closes windows that have a close button.
function Window:OnKey(key, callback)
  self.keys[CS.Key[key]] = callback
end

-- Lets the key that has opened the window close it, too.
function Window:CloseWith(key)
  self.toggleKey = CS.Key[key]
  self:OnKey(key, function() self:Close() end)
end

-- Opens and closes another window with a button and a key.
function Window:OnButtonOrKey(button, key, name)
  local function toggle() uiMgr:ToggleWindow(name, key) end
  self:OnKey(key, toggle)
  self:OnClick(button, toggle)
end

-- The maximum number of actions in view. Longer menus scroll.
local maxMenuRows <const> = 12

-- Opens a menu beside a part of the window, or at the pointer, with a list of actions:
-- { title = 'Eat', key = 'E', act = function() ... end }
function Window:Menu(beside, actions)
  if not self.menu then
    self.menu = CS.PopupMenu('ui://Common/ActionMenu')
    for _, change in ipairs { 'onAddedToStage', 'onRemovedFromStage' } do
      self.menu.ContentPane:On(change):Add(Presses.IgnoreRepetition)
    end
  end
  self.menu.MaxVisibleItems = maxMenuRows
  self.menu:ClearItems()
  for _, action in ipairs(actions) do
    local row = self.menu:AddItem(action.title, action.act)
    row.Enabled = action.act ~= nil
    Show.Values(row, { key = action.key or '' })
  end
  self.menu:Show(beside)
end

-- Calls back with the data of one of the game's events.
function Window:OnEvent(event, callback)
  events:Add(event, function(e) self:Call(callback, e.Data) end, self.window)
end

-- Calls back when the player clicks or does something else in the world, outside of windows.
function Window:OnWorldEvent(event, callback)
  self.worldListeners[event] = function(context)
    if not stage.PointerOnUI and self.window.Visible then self:Call(callback, context) end
  end
  stage:On(event):Add(self.worldListeners[event])
end

-- Calls back when a property of a unit changes. 0 stands for all units or all properties.
function Window:OnProperty(object, property, callback)
  events:AddProp(property, object, function(e) self:Call(callback, e) end, self.window)
end

-- Calls back with a server message as a table.
function Window:OnMessage(name, callback)
  Net.Listen(name, function(message) self:Call(callback, message) end, self.window)
end

-- Calls back every few seconds, until the callback fails.
function Window:Every(seconds, callback)
  CS.LuaTimers.inst:Add(self.window, seconds, 0, function()
    if not self:Call(callback) then error(self.name .. ' has failed', 0) end
  end)
end

-- Calls back once, after some seconds. If the same function is already waiting, its time starts again.
function Window:After(seconds, callback)
  local function call()
    self.delayed[callback] = nil
    self:Call(callback)
  end
  self.delayed[callback] = self.delayed[callback] or call
  CS.LuaTimers.inst:Add(self.window, seconds, 1, self.delayed[callback])
end

-- Draws something that changes with the world: in the next frame, and then every few seconds.
function Window:Watch(seconds, draw)
  self:After(0, draw)
  self:Every(seconds, draw)
end

return Window
