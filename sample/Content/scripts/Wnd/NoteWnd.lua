-- Something short to read that goes by itself; the game has many such things to say.

local Window = require 'Window'

local NoteWnd = Window.Of 'MainWnd'

local seconds <const> = 3

function NoteWnd:Init()
  self.close = function() self:Close() end
end

function NoteWnd:Shown(text)
  self:Child('text').Text = text
  self.window.Touchable = false
  self.window:SetXY(self.window.X, 120)
  self:Every(seconds, self.close, 1)
end

return NoteWnd
