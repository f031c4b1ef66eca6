-- What all windows have in common. A window is a script in the folder "Wnd", named as its component in a UI package:
--
--   local PeopleWnd = Window.Of 'People'        -- the package
--
--   function PeopleWnd:Init()                   -- once, when it is made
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
-- uiMgr:OpenWindow('PeopleWnd', true, room) opens it; nothing else has to know of it. Whatever it listens to through these
-- functions ends with it, and it closes with the room unless it says "outlivesLevels". Example data in PeopleWndExample.lua
-- beside it lets everybody see it: see Example.lua.

local Guard = require 'Guard'
local Net = require 'Net'
local Show = require 'Show'

local events, stage = CS.LuaEventHelper.Instance, CS.Stage.Instance

local Window = {}
Window.__index = Window

function Window.Of(package)
  local class = setmetatable({ package = package }, Window)
  class.__index = class
  return class
end

-- Things that windows may want to do at these moments.
function Window:Init() end
function Window:Hidden() end
function Window:Gone() end

-- What it is to show; without a Draw of its own, each value in the part of that name.
function Window:Draw(values)
  self:Show(values)
end

-- Each time it was opened, with what uiMgr:OpenWindow was given: usually what it is to draw.
function Window:Shown(values)
  if values then self:Draw(values) end
end

function Window:Close()
  uiMgr:CloseWindow(self.name, true, true)
end

-- Calls a function for the window: in the log, what fails there begins with the window's name.
function Window:Call(work, ...)
  return Guard(self.name, work, ...)
end

-- A part of the window by its name; "list.title" is a part of a part.
function Window:Child(name)
  return self.view:GetChild(name) or error(self.name .. " has no '" .. name .. "'", 2)
end

-- Shows values in the parts that have their names: see Show.lua.
function Window:Show(values)
  Show.Values(self.view, values)
end

-- Shows a row for each of the values in a list, which has a part for each of them; show(row, values) may say how, and may
-- leave out what is only there for OnChoose, as an id.
function Window:Fill(name, values, show)
  self.rows[name] = values
  Show.Rows(self:Child(name), values, show)
end

-- Calls back with the values of a row when it is chosen, and with its place.
function Window:OnChoose(name, callback)
  self.choices[name] = callback
  local list = self:Child(name)
  list:On('onClickItem'):Add(function(event) self:Choose(name, list:ChildIndexToItemIndex(list:GetChildIndex(event.Data)) + 1) end)
end

-- Chooses a row as the player does.
function Window:Choose(name, place)
  self:Child(name).SelectedIndex = place - 1
  if self.choices[name] then self:Call(self.choices[name], self.rows[name][place], place) end
end

-- What was clicked last after a pause, and what that was for.
local clicked, subject

-- Whether the player can mean his click. The first of two may have put something else under the pointer: the second isn't for that.
-- what: whatever identifies the button; whom: the thing or person for which it does something
function Window.IsMeant(what, whom)
  if stage.LastInput.ClickCount < 2 then clicked, subject = what, whom end
  return clicked == what and subject == whom
end

-- chosen: gives what the button is for, where that can change by itself
function Window:OnClick(name, callback, chosen)
  self:Child(name).OnClick:Add(function(event)
    if Window.IsMeant(callback, chosen and chosen()) then self:Call(callback, event) end
  end)
end

-- What a button is for that is never meant twice: each time something else.
function Window.Once() return {} end

-- Calls back when the player turns to another page, and tells its name.
function Window:OnPage(name, callback)
  local controller = self.view:GetController(name)
  controller.OnChanged:Add(function() self:Call(callback, controller.SelectedPage) end)
end

-- Calls back when a key goes down that no window above wants: 'B', 'Digit1', 'Space', as CS.Key names them.
-- If it gives back a function, that is called when the key goes up again.
-- Escape does what the cross does unless it is given something else here.
function Window:OnKey(key, callback)
  self.keys[CS.Key[key]] = callback
end

-- Opens a menu beside a part of the window, with its actions one below the other:
-- { title = 'Eat', key = 'E', act = function() ... end }
function Window:Menu(beside, actions)
  self.menu = self.menu or CS.PopupMenu('ui://Common/ActionMenu')
  self.menu:ClearItems()
  for _, action in ipairs(actions) do
    Show.Values(self.menu:AddItem(action.title, action.act), { key = action.key or '' })
  end
  self.menu:Show(beside)
end

-- Calls back with the data of an event of the game.
function Window:Hear(event, callback)
  events:Add(event, function(e) self:Call(callback, e.Data) end, self.window)
end

-- Calls back when something happens to the world, and not to a window. chosen: as for a button, for clicks
function Window:OnWorld(event, callback, chosen)
  self.world[event] = function(context)
    if not stage.PointerOnUI and (event ~= 'onClick' or Window.IsMeant(callback, chosen and chosen())) then self:Call(callback, context) end
  end
  stage:On(event):Add(self.world[event])
end

-- Calls back when a property of something in the world changes; 0 stands for everything.
function Window:HearProperty(object, property, callback)
  events:AddProp(property, object, function(e) self:Call(callback, e) end, self.window)
end

-- Calls back with a message of a server, as a table.
function Window:HearMessage(name, callback)
  Net.Hear(name, function(message) self:Call(callback, message) end, self.window)
end

-- Calls back every few seconds, or only so many times, until that fails.
function Window:Every(seconds, callback, times)
  CS.LuaTimers.inst:Add(self.window, seconds, times or 0, function(...)
    if not self:Call(callback, ...) then error(self.name .. ' has failed', 0) end
  end)
end

-- Draws what the world changes: before the curtain opens, and then every few seconds.
function Window:Watch(seconds, draw)
  self:Every(0, draw, 1)
  self:Every(seconds, draw)
end

return Window
