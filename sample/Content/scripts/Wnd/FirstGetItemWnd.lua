-- An item that the player has for the first time.

local Text = require 'Text'

local FirstGetItemWnd = require('Brief').Of 'Task'

function FirstGetItemWnd:Init()
  self:Hear('EventQueue_NewFirstGetItem', function(item)
    self:Draw { icon = item.iconname, title = item.showname, note = Text 'get.first' }
  end)
end

return FirstGetItemWnd
