-- What all windows have in common. A window is a script in the folder "Wnd", named as its component in a UI package:
--
--   local HelloWnd = Window.Of 'Hello'          -- the package
--
--   function HelloWnd:Init()                    -- once, when it is made
--     self:OnClick('enter', function() self:Close() end)
--   end
--
--   function HelloWnd:Shown(name)               -- each time it was opened, with what uiMgr:OpenWindow was given
--     self:Child('title'):SetText('Hello, #STR0#!', name)
--   end
--
--   return HelloWnd
--
-- Whatever it listens to through these functions ends with it.

local Net = require 'Net'

local events = CS.LuaEventHelper.Instance

local Window = {}
Window.__index = Window

function Window.Of(package)
  local class = setmetatable({ package = package }, Window)
  class.__index = class
  return class
end

-- Things that windows may want to do at these moments.
function Window:Init() end
function Window:Shown() end
function Window:Hidden() end
function Window:Gone() end

function Window:Close()
  uiMgr:CloseWindow(self.name, true, true)
end

-- A part of the window by its name; "list.title" is a part of a part.
function Window:Child(name)
  return self.view:GetChild(name) or error(self.name .. " has no '" .. name .. "'", 2)
end

function Window:OnClick(name, callback)
  self:Child(name).OnClick:Add(callback)
end

-- Calls back with the data of an event of the game.
function Window:Hear(event, callback)
  events:Add(event, function(e) callback(e.Data) end, self.window)
end

-- Calls back when a property of something in the world changes; 0 stands for everything.
function Window:HearProperty(object, property, callback)
  events:AddProp(property, object, callback, self.window)
end

-- Calls back with a message of a server, as a table.
function Window:HearMessage(name, callback)
  Net.Hear(name, callback, self.window)
end

-- Calls back every few seconds, or only so many times.
function Window:Every(seconds, callback, times)
  CS.LuaTimers.inst:Add(self.window, seconds, times or 0, callback)
end

return Window
