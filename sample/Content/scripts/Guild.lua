-- The player's guild as windows show it, and what he can ask of the lobby that keeps it.

local Invite = require 'Invitations'
local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'
local FormatTime = require 'FormatTime'

local manager = CS.GuildManager.Instance
local posts = CS.GuildPost

local Guild = {}

local codes <const> = {
  found = 1, remove = 4, appoint = 6, apply = 7, list = 8, leave = 11, accept = 12, refuse = 13, crest = 14, about = 15,
  notice = 16, open = 17,
}

-- As the lobby numbers the posts.
local president <const>, deputy <const>, member <const> = 1, 2, 3

local ranks <const> = {
  { post = posts.PostPresident, text = 'guild.president', icon = 'ui://Common/mark-leader' },
  { post = posts.PostVicepresident, text = 'guild.deputy', icon = 'ui://Common/mark-star' },
  { post = posts.PostMember, text = 'guild.member', icon = '' },
}

local done <const>, taken <const> = 1, 3

-- What the lobby says when it can't be.
local refusals <const> = {
  [taken] = 'guild.taken', [5] = 'guild.words', [6] = 84224, [7] = 'guild.has', [8] = 'guild.full', [10] = 'guild.notYours',
  [14] = 'guild.full',
}

Net.Listen('Server_Guild_Rsp', function(answer)
  if answer.errcode == done then return end
  Notices.Show(Text(refusals[answer.errcode] or answer.opcode == codes.found and 'guild.badName' or 'guild.no'))
  if answer.errcode == taken then Guild.Ask 'list' end -- the player doesn't know that guild yet
end)

Net.Listen('Server_Guild_Invite_Rsp', function(invitation)
  local function reply(isYes) Net.SendLobby('Client_Guild_Reinvite_Req', { isagree = isYes, inviterid = invitation.inviterid }) end
  Invite {
    title = Text 'guild.title', text = Text('guild.invites', invitation.inviter, invitation.guildname), yes = Text 'guild.join',
    from = invitation.inviterid, id = 'guild ' .. invitation.guildname, act = function() reply(true) end, refuse = function() reply(false) end,
  }
end)

Net.Listen('Server_Guild_Reinvite_Rsp', function(answer)
  Notices.Keep(Text(answer.isagree and 'guild.comes' or 'guild.wontCome', answer.player))
end)

-- What it takes to found one. It is told to whoever comes into a room.
local founding = { level = 1, resource = {} }

Net.Listen('Server_Guild_Create_Init', function(notice) founding = notice end)

local function costOfFounding()
  local things = {}
  for _, thing in ipairs(founding.resource) do table.insert(things, ('%d × %s'):format(thing.num, Text('goods.' .. thing.name))) end
  return things[1] and Text('guild.cost', founding.level, table.concat(things, ', ')) or Text('guild.free', founding.level)
end

-- Until when the player may not be in company; false if he may.
local function barred()
  local ending = manager.EndBanSocialTime
  if not manager.IsBanSocial or ending >= 0 and ending <= CS.UtilFunc.ServerNow() then return false end
  return ending < 0 and Text 'guild.barredForGood' or Text('guild.barred', FormatTime(ending * 1000))
end

-- Somebody isn't in the guild any more.
Net.Listen('Server_Guild_Remind', function(news)
  if news.member1 ~= '' then Notices.Show(Text('guild.gone', news.member1)) end
end)

-- He has asked for the next level. If he did it again before the answer, his guild would pay for the one after it, too.
local grows = false

Net.Listen('Server_Upgrade_Guildlevel_Req', function() grows = false end)
Net.Listen('Server_EnterGame_res', function() grows = false end)

CS.GameApp.Instance:AddEventListener('GameServerReconnectSuccessMsg', function()
  grows = false
  manager:LoginReconnect()
end)

-- Whether it is what the lobby says to such a request.
function Guild.IsAbout(answer, what) return answer.opcode == codes[what] end

function Guild.Accepts(answer) return answer.errcode == done end

-- Asks the lobby for something; values are fields of Client_Guild_Req.
function Guild.Ask(what, values)
  values = values or {}
  values.opcode = codes[what]
  Net.SendLobby('Client_Guild_Req', values)
end

function Guild.Grow()
  if grows then return end
  grows = true
  Net.SendLobby('Client_Upgrade_Guildlevel_Req', { guildid = manager:GetGuildId() })
end

-- Looks for a guild by its name.
function Guild.Search(name) Net.SendLobby('Client_Search_Guild_Req', { name = name }) end

-- Asks somebody who is in the world to join.
function Guild.Invite(name)
  Net.SendLobby('Client_Guild_Invite_Req', { player = name })
  Notices.Show(Text('friends.asked', name))
end

-- Somebody waits for the player's word.
function Guild.HasWishes() return manager:IsHaveGuildApplication() end

function Guild.IsIn() return manager.IsInGuild end

-- Whether the player may decide who joins, and what the guild says.
function Guild.Leads()
  return manager.GuildPost == posts.PostPresident or manager.GuildPost == posts.PostVicepresident
end

local function rowOf(person)
  local isThere = CS.FriendsManager.IsOnline(person.Status)
  local rank = ranks[#ranks]
  for _, known in ipairs(ranks) do
    if known.post == person.GuildPost then rank = known end
  end
  return {
    id = person.RoleID, rank = Text(rank.text), icon = rank.icon, title = person.Name, level = person.Level,
    state = isThere and 'there' or 'away',
    seen = isThere and Text 'friends.there' or FormatTime(person.StatusTime * 1000),
  }
end

local function rowsOf(people)
  local rows = {}
  for _, person in pairs(people) do table.insert(rows, rowOf(person)) end
  return rows
end

-- The player's own row among those of the members.
local function ownOf(rows)
  for place, row in ipairs(rows) do
    if row.id == CS.FriendsManager.GetInstance().CurrentUserID then return place end
  end
end

local function rowOfGuild(guild)
  return {
    guild = guild.Id, title = guild.GuildName, rank = Text('guild.count', guild.CurPersonNum, guild.MaxPersonNum),
    icon = 'ui://Common/' .. guild.GuildIcon.Image, level = guild.Level, state = 'there',
    seen = guild.Apply and Text 'guild.asked' or guild.AutoApproval and Text 'guild.open' or '',
  }
end

-- The row of the guild that was found last by its name.
function Guild.Found() return rowOfGuild(manager.SearchGuild) end

-- As the window of guilds draws it.
function Guild.Describe()
  local guild, others = manager.Guild, {}
  for _, other in pairs(manager.GuildsList) do table.insert(others, rowOfGuild(other)) end
  if not manager.IsInGuild then
    return {
      me = 'stranger', crest = guild.GuildIcon.Image, name = Text 'guild.none', level = '', about = Text(#others > 0 and 'guild.begin' or 'guild.beFirst'), notice = '',
      leads = false, honour = { 0, 1 }, open = false, people = {}, wishes = {}, others = others, cost = costOfFounding(), barred = barred(),
    }
  end
  local people = rowsOf(guild.Members)
  return {
    me = 'member', leads = Guild.Leads(), own = ownOf(people), crest = guild.GuildIcon.Image, name = guild.GuildName,
    level = Text('guild.level', guild.Level, guild.CurPersonNum, guild.MaxPersonNum), about = guild.Describe, notice = guild.Notice,
    honour = { guild.Honor, math.max(manager.CostHonor, guild.Honor, 1) }, open = guild.AutoApproval,
    grows = manager:IsCanUpLevelGuild(), barred = barred(), people = people, wishes = Guild.Leads() and rowsOf(guild.Applys) or {},
    others = others,
  }
end

-- What the player can do with somebody: titles and actions, as for a menu.
function Guild.Actions(row)
  local actions = {}
  local function add(text, act) table.insert(actions, { title = Text(text), act = act }) end
  if row.guild then
    if not manager.IsInGuild then
      add('guild.join', function()
        Guild.Ask('apply', { guildid = row.guild })
        Guild.Ask 'list' -- one that was found by its name stands there from now on
      end)
    end
    return actions
  end
  local role = tonumber(row.id)
  local function offer(text, what, post)
    add(text, function() Guild.Ask(what, { targetroleid = role, post = post }) end)
  end
  if not manager:GetMemeberInfo(row.id) then
    offer('guild.accept', 'accept')
    offer('guild.refuse', 'refuse')
  elseif manager:IsPersonManage(row.id) then
    if manager.GuildPost == posts.PostPresident then
      local isDeputy = manager:GetMemberGuildPost(row.id) == posts.PostVicepresident
      offer(isDeputy and 'guild.toMember' or 'guild.toDeputy', 'appoint', isDeputy and member or deputy)
      offer('guild.toPresident', 'appoint', president)
    end
    offer('guild.remove', 'remove')
  end
  return actions
end

return Guild
