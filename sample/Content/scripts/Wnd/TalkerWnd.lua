-- Somebody speaks, line by line, and the player may choose what to say. Meanwhile nothing else hides the world.

local Window = require 'Window'
local Favour = require 'Favour'
local Look = require 'Look'
local Show = require 'Show'
local Text = require 'Text'

local TalkerWnd = Window.Of 'Talker'

-- When the last talk was over; see Acting.lua.
TalkerWnd.ended = -math.huge

-- Where the speaker's feet would be, and so many of the window's units for one of the figure's.
local feet <const>, size <const> = 460, 103

-- Seconds after which a talk is over when nobody says anything more. Whoever just wanted to go on doesn't begin anew.
local pause <const> = 0.4

local game, story = CS.GameApp.Instance, CS.StoryManager.Instance

function TalkerWnd:Init()
  uiMgr:HideWndsExcept(self.name, 'StoryWnd')
  local function goOn()
    if self.line then game:DispatchEvent 'FUIMsg_PlayerClickWnd_GoNextTalk' else self:End() end
  end
  self:OnClick('next', goOn)
  self:OnKey('Space', goOn)
  self:OnClick('skip', function() self:Skip() end)
  self:OnKey('Escape', function() self:Skip() end)
  self:OnChoose('replies', function(reply) reply.act() end)
  for number = 1, 9 do
    self:OnKey('Digit' .. number, function()
      if self.rows.replies[number] then self:Choose('replies', number) end
    end)
  end
  self:Hear('MainWnd.AddOneTalkWithPare', function(line) self:Hears(line) end)
  self:Hear('MainWnd.stop_talk_by_id', function()
    self.line = nil
    self:Every(pause, function()
      if not self.line and not self.asked then self:End() end
    end, 1)
  end)
  self:Hear('Story_Msg_Start_Req', function()
    if self.asked then self:Close() end
  end)
  self:HearMessage('Server_Get_Intimacy_Task_Rsp', function(answer)
    if answer.task_id == 0 then self:Close() end
  end)
end

function TalkerWnd:Gone()
  TalkerWnd.ended = CS.Clock.RealTime
  uiMgr:ResumeWnds(self.name)
end

-- Others only remark something in passing, and have nothing to say after it.
local function talksWithPlayer(unit)
  local person = unit.Component:GetComponent(CS.NPCComponent)
  return person and person.talkState
end

-- Whether the lines come from a story, which goes on by itself. Others wait for the player, though a story may be told meanwhile.
function TalkerWnd:IsTold()
  return story:GetStorying() and not (self.partner and self.partner.Alive and talksWithPlayer(self.partner))
end

-- Hears all that is still to be said at once. What it leads to happens all the same.
function TalkerWnd:Skip()
  if self:IsTold() then
    game:DispatchEvent 'Story_Msg_Skip_Story'
    return
  end
  repeat
    local line = self.line
    game:DispatchEvent 'FUIMsg_PlayerClickWnd_GoNextTalk'
  until self.line == line or not self.line
  if not self.line then self:End() end
end

-- All is said. The player may have a question, but not in the middle of a story.
function TalkerWnd:End()
  local question = not self.asked and not story:GetStorying() and self.partner and self.partner.Alive and Favour(self.partner)
  if not question then
    self:Close()
    return
  end
  self.asked = true
  self:Offer { question, { title = Text 'talk.bye', act = function() self:Close() end } }
end

function TalkerWnd:Hears(line)
  local unit = game.UnitManager:GetUnitByObjId(line.objid)
  if not unit or not unit.Alive or not (unit.BSelf or story:GetStorying() or talksWithPlayer(unit)) then return end
  self.line, self.asked = line, false
  self.window:BringToFront() -- the story may have begun after the talk
  if not unit.BSelf then self.partner = unit end
  self:Say(Text(unit.Data.Name), line.chat, {})
  Look.Copy(self:Child 'speaker', unit, unit.BSelf and 'dial_loop' or 'talk_loop', feet, size)
end

-- talk: who says what, and the replies to it; each has a title, perhaps an icon for what it leads to, and what it does
function TalkerWnd:Draw(talk)
  self:Say(talk.name, talk.text, talk.replies)
  Look.Stand(self:Child 'speaker', talk.look, feet, size)
end

function TalkerWnd:Say(name, text, replies)
  self:Show { name = name, text = text, next = not self:IsTold() }
  self:Offer(replies)
end

function TalkerWnd:Offer(replies)
  self:Show { answers = #replies > 0 and 'yes' or 'no' }
  local number = 0
  self:Fill('replies', replies, function(row, reply)
    number = number + 1
    Show.Values(row, { title = reply.title, icon = reply.icon or '', key = { title = number } })
  end)
end

return TalkerWnd
