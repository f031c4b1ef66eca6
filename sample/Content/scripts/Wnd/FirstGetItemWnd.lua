-- An item that the player gets for finishing a dungeon for the first time.

local Text = require 'Text'

local FirstGetItemWnd = require('Banner').Of 'Task'

function FirstGetItemWnd:Init()
  self:OnEvent('EventQueue_NewFirstGetItem', function(item)
    self:Draw { icon = item.iconname, title = item.showname, note = Text 'get.first' }
  end)
end

return FirstGetItemWnd
