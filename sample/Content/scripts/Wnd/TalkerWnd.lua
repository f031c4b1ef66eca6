-- Somebody speaks, and the player chooses what to say. Meanwhile nothing else hides the world.

local Window = require 'Window'
local Look = require 'Look'
local Show = require 'Show'

local TalkerWnd = Window.Of 'Talker'

-- Where the speaker's feet would be, and so many of the window's units for one of the figure's.
local feet <const>, size <const> = 460, 103

function TalkerWnd:Init()
  uiMgr:HideWndsExcept(self.name)
  self:OnClick('skip', function() self:Close() end)
  self:OnKey('Escape', function() self:Close() end)
  self:OnChoose('replies', function(reply) reply.act() end)
  for number = 1, 9 do
    self:OnKey('Digit' .. number, function()
      if self.rows.replies[number] then self:Choose('replies', number) end
    end)
  end
end

function TalkerWnd:Gone()
  uiMgr:ResumeWnds()
end

-- talk: who says what, and the replies to it; each has a title, perhaps an icon for what it leads to, and what it does
function TalkerWnd:Draw(talk)
  self:Show { name = talk.name, text = talk.text, answers = #talk.replies > 0 and 'yes' or 'no' }
  Look.Stand(self:Child 'speaker', talk.look, feet, size)
  local number = 0
  self:Fill('replies', talk.replies, function(row, reply)
    number = number + 1
    Show.Values(row, { title = reply.title, icon = reply.icon or '', key = { title = number } })
  end)
end

return TalkerWnd
