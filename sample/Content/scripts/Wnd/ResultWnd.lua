-- The result of a visit to a dungeon, with the rewards.

local Window = require 'Window'
local LoginFlow = require 'LoginFlow'
local Look = require 'Look'
local Net = require 'Net'
local Show = require 'Show'
local Team = require 'Team'

local ResultWnd = Window.Of 'Dungeon'
ResultWnd.modal, ResultWnd.interrupts = true, true

function ResultWnd:Init()
  local function leave() LoginFlow.ChangeRoom 'meadow' end
  self:OnClick('home', leave)
  self:OnClick('again', function()
    local leader = not Team.IsLeader() and Team.master or nil
    LoginFlow.EnterDungeon(nil, nil, leader) -- the last dungeon
  end)
  self:OnMessage('Server_Intance_GiveALike_Nft', function(like) self:CountLike(like.target_obj_id) end)
  for _, key in ipairs { 'Escape', 'Enter', 'Space' } do self:OnKey(key, leave) end
end

-- run: title and place, the text of the button that leads back to the dungeon, up to three stars, the team, the level and its progress, facts and rewards
function ResultWnd:Draw(run)
  self.fighters = run.team
  self:Show {
    title = run.title, again = { title = run.again }, place = run.place, stars = Show.Stars(run.stars), level = run.level, growth = run.growth, facts = run.facts,
    prizes = run.prizes,
  }
  self:Child('won').Visible = #run.prizes > 0
  self:Fill('team', run.team, function(row, fighter)
    Show.Values(row, { title = fighter.name, note = fighter.note, icon = fighter.best and 'ui://Common/mark-leader' or '' })
    local like = row:GetChild 'like'
    like.Text, like.Visible, like.Enabled = '', not fighter.isMe, true
    like.OnClick:Set(function()
      like.Enabled = false
      Net.Send('Client_Instance_GiveALike_Req', { target_obj_id = fighter.id })
    end)
    local face = row:GetChild 'face.figure'
    if fighter.look then Look.ShowFace(face, fighter.look) else Look.ShowUnitFace(face, fighter.unit) end
  end)
end

-- A player likes how a member of the team has fought.
function ResultWnd:CountLike(id)
  for index, fighter in ipairs(self.fighters) do
    if fighter.id == id then
      fighter.likes = (fighter.likes or 0) + 1
      self:Child('team'):GetChildAt(index - 1):GetChild('like').Text = tostring(fighter.likes)
    end
  end
end

return ResultWnd
