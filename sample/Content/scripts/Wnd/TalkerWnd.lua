-- A conversation, in which the player may choose a reply. All other windows are hidden.

local Window = require 'Window'
local NpcQuest = require 'NpcQuest'
local Look = require 'Look'
local Show = require 'Show'
local Text = require 'Text'

local TalkerWnd = Window.Of 'Talker'
TalkerWnd.interrupts = true

-- The position of the speaker's feet, and the scale of the figure.
local feet <const>, size <const> = 460, 103

local game, story = CS.GameApp.Instance, CS.StoryManager.Instance

function TalkerWnd:Init()
  uiMgr:HideWndsExcept(self.name, 'StoryWnd')
  -- The replies about a quest stay until the player chooses one. Otherwise, players who press Space once too often would miss the quest.
  local function endAfterLastLine()
    if not self.line and not self.showsQuestReplies then self:End() end
  end
  local function continue()
    if self.line then game:DispatchEvent 'FUIMsg_PlayerClickWnd_GoNextTalk' end
    endAfterLastLine()
  end
  self:OnEachClick('next', continue)
  self:OnKey('Space', continue)
  self:OnClick('skip', function() self:Skip() end)
  self:OnKey('Escape', function() self:Skip() end)
  self:OnChoose('replies', function(reply) reply.act() end)
  for number = 1, 9 do
    self:OnKey('Digit' .. number, function()
      if self.rows.replies[number] then self:Choose('replies', number) end
    end)
  end
  self:OnEvent('MainWnd.AddOneTalkWithPare', function(line) self:OnLine(line) end)
  self:OnEvent('MainWnd.stop_talk_by_id', function()
    self.line = nil
    self:After(0, endAfterLastLine) -- unless another line follows
  end)
  self:OnEvent('Story_Msg_Start_Req', function()
    if self.showsQuestReplies then self:Close() end
  end)
  self:OnMessage('Server_Get_Intimacy_Task_Rsp', function(response)
    if response.task_id == 0 then self:Close() end
  end)
end

-- Whether an NPC is in a conversation with the player. Other NPCs only make remarks, which don't wait for the player.
local function talksWithPlayer(unit)
  local npc = unit.Component:GetComponent(CS.NPCComponent)
  return npc and npc.talkState
end

-- Whether the lines are part of a story, which continues by itself. Other lines wait for the player, even during a story.
function TalkerWnd:IsStory()
  return story:GetStorying() and not (self.partner and self.partner.Alive and talksWithPlayer(self.partner))
end

-- Skips the remaining lines, but not what they cause.
function TalkerWnd:Skip()
  if self:IsStory() then
    game:DispatchEvent 'Story_Msg_Skip_Story'
    return
  end
  repeat
    local line = self.line
    game:DispatchEvent 'FUIMsg_PlayerClickWnd_GoNextTalk'
  until self.line == line or not self.line
  if not self.line then self:End() end
end

-- After the last line, the player may ask the NPC for a quest or report a finished one, but not during a story.
function TalkerWnd:End()
  local canOffer = not self.showsQuestReplies and not story:GetStorying() and self.partner and self.partner.Alive
  local questReply = canOffer and NpcQuest(self.partner)
  if not questReply then
    self:Close()
    return
  end
  self.showsQuestReplies = true
  uiMgr:Interrupt()
  self:ShowReplies { questReply, { title = Text 'talk.bye', act = function() self:Close() end } }
end

-- The partner doesn't fade, even if they cover the player.
function TalkerWnd:SetPartner(unit)
  game.UnitManager:RemoveSkipCullingList { self.partner }
  self.partner = unit
  game.UnitManager:AddSkipCullingList { unit }
end

function TalkerWnd:Disposed() self:SetPartner(nil) end

function TalkerWnd:OnLine(line)
  local unit = game.UnitManager:GetUnitByObjId(line.objid)
  if not unit or not unit.Alive or not (unit.BSelf or story:GetStorying() or talksWithPlayer(unit)) then return end
  self.line, self.showsQuestReplies = line, false
  self.window:BringToFront() -- a story may have opened its window after this one
  if not unit.BSelf then self:SetPartner(unit) end
  self:ShowLine(Text(unit.Data.Name), line.chat, {})
  Look.ShowUnit(self:Child 'speaker', unit, unit.BSelf and 'dial_loop' or 'talk_loop', feet, size)
end

-- talk: the speaker's name, text and look, and the replies. Each has a title and a function, and may have an icon for its
-- result.
function TalkerWnd:Draw(talk)
  self:ShowLine(talk.name, talk.text, talk.replies)
  Look.ShowFigure(self:Child 'speaker', talk.look, feet, size)
end

function TalkerWnd:ShowLine(name, text, replies)
  self:Show { name = name, text = text, next = not self:IsStory() }
  self:ShowReplies(replies)
end

function TalkerWnd:ShowReplies(replies)
  self:Show { answers = #replies > 0 and 'yes' or 'no' }
  local number = 0
  self:Fill('replies', replies, function(row, reply)
    number = number + 1
    Show.Values(row, { title = reply.title, icon = reply.icon or '', key = { title = number } })
  end)
end

return TalkerWnd
