-- The player's guild as windows show it, and requests to the lobby, which stores it.

local AskPlayer = require 'Invitations'
local BanTime = require 'BanTime'
local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'
local FormatTime = require 'FormatTime'

local manager = CS.GuildManager.Instance
local guildRanks = CS.GuildPost

local Guild = {}

-- The lobby's codes for requests.
local codes <const> = {
  create = 1, remove = 4, appoint = 6, apply = 7, list = 8, leave = 11, accept = 12, refuse = 13, crest = 14, about = 15,
  notice = 16, open = 17,
}

-- The lobby's ids of the ranks.
local president <const>, deputy <const>, member <const> = 1, 2, 3

local ranks <const> = {
  { post = guildRanks.PostPresident, text = 'guild.president', icon = 'ui://Common/mark-leader' },
  { post = guildRanks.PostVicepresident, text = 'guild.deputy', icon = 'ui://Common/mark-star' },
  { post = guildRanks.PostMember, text = 'guild.member', icon = '' },
}

local succeeded <const>, nameTaken <const> = 1, 3

-- The texts for the lobby's error codes. 84224 is an id in the table of texts.
local errorTexts <const> = {
  [nameTaken] = 'guild.taken', [5] = 'guild.words', [6] = 84224, [7] = 'guild.has', [8] = 'guild.full', [10] = 'guild.notYours',
  [14] = 'guild.full',
}

Net.Listen('Server_Guild_Rsp', function(response)
  if response.errcode == succeeded then return end
  Notices.Show(Text(errorTexts[response.errcode] or response.opcode == codes.create and 'guild.badName' or 'guild.no'))
  if response.errcode == nameTaken then Guild.Request 'list' end -- the player doesn't know that guild yet
end)

Net.Listen('Server_Guild_Invite_Rsp', function(invitation)
  local function respond(isYes) Net.SendLobby('Client_Guild_Reinvite_Req', { isagree = isYes, inviterid = invitation.inviterid }) end
  AskPlayer {
    text = Text('guild.invites', invitation.inviter, invitation.guildname), yes = Text 'guild.join',
    from = invitation.inviterid, id = 'guild ' .. invitation.guildname,
    act = function() respond(true) end, refuse = function() respond(false) end,
  }
end)

Net.Listen('Server_Guild_Reinvite_Rsp', function(response)
  Notices.Show(Text(response.isagree and 'guild.comes' or 'guild.wontCome', response.player))
end)

-- The requirements for a new guild. The server sends them when the player enters a room.
local requirements = { level = 1, resource = {} }

Net.Listen('Server_Guild_Create_Init', function(info) requirements = info end)

local function describeRequirements()
  local items = {}
  for _, item in ipairs(requirements.resource) do table.insert(items, ('%d × %s'):format(item.num, Text('goods.' .. item.name))) end
  if items[1] then return Text('guild.cost', requirements.level, table.concat(items, ', ')) end
  return requirements.level > 1 and Text('guild.free', requirements.level) or ''
end

-- Returns the text for a player who is banned from social features. False for all others.
local function banText()
  local ban = BanTime(manager.IsBanSocial, manager.EndBanSocialTime)
  if ban == 0 then return false end
  return ban == math.huge and Text 'guild.barredForGood' or Text('guild.barred', FormatTime((CS.UtilFunc.ServerNow() + ban) * 1000))
end

-- A member has left the guild.
Net.Listen('Server_Guild_Remind', function(news)
  if news.member1 ~= '' then Notices.Show(Text('guild.gone', news.member1)) end
end)

-- Whether a request for the next level is running. A second request would make the guild pay for another level.
local isLevelingUp = false

Net.Listen('Server_Upgrade_Guildlevel_Req', function() isLevelingUp = false end)
Net.Listen('Server_EnterGame_res', function() isLevelingUp = false end)

CS.GameApp.Instance:AddEventListener('GameServerReconnectSuccessMsg', function()
  isLevelingUp = false
  manager:LoginReconnect()
end)

-- Whether the lobby's response belongs to a request of this kind, such as "notice".
function Guild.IsResponseTo(response, kind) return response.opcode == codes[kind] end

function Guild.IsAccepted(response) return response.errcode == succeeded end

-- Sends a request to the lobby. values: fields of Client_Guild_Req
function Guild.Request(kind, values)
  values = values or {}
  values.opcode = codes[kind]
  Net.SendLobby('Client_Guild_Req', values)
end

function Guild.LevelUp()
  if isLevelingUp then return end
  isLevelingUp = true
  Net.SendLobby('Client_Upgrade_Guildlevel_Req', { guildid = manager:GetGuildId() })
end

-- Searches for a guild by name.
function Guild.Search(name) Net.SendLobby('Client_Search_Guild_Req', { name = name }) end

-- Invites a player who is online.
function Guild.Invite(name)
  Net.SendLobby('Client_Guild_Invite_Req', { player = name })
  Notices.Show(Text('friends.asked', name))
end

-- Whether players have applied to join the guild.
function Guild.HasApplications() return manager:IsHaveGuildApplication() end

function Guild.IsIn() return manager.IsInGuild end

-- Whether the player can accept members and edit the guild's texts.
function Guild.CanManage()
  return manager.GuildPost == guildRanks.PostPresident or manager.GuildPost == guildRanks.PostVicepresident
end

local function isSelf(role) return role == CS.FriendsManager.GetInstance().CurrentUserID end

local function memberRow(person)
  -- The members' status arrives later than the guild, but the player is always online.
  local isOnline = isSelf(person.RoleID) or CS.FriendsManager.IsOnline(person.Status)
  local rank = ranks[#ranks]
  for _, known in ipairs(ranks) do
    if known.post == person.GuildPost then rank = known end
  end
  return {
    id = person.RoleID, rank = Text(rank.text), icon = rank.icon, title = person.Name, level = person.Level,
    state = isOnline and 'there' or 'away',
    seen = isOnline and Text 'friends.there' or person.StatusTime > 0 and FormatTime(person.StatusTime * 1000) or '',
  }
end

local function memberRows(people)
  local rows = {}
  for _, person in pairs(people) do table.insert(rows, memberRow(person)) end
  return rows
end

-- Returns the index of the player's own row.
local function ownIndex(rows)
  for index, row in ipairs(rows) do
    if isSelf(row.id) then return index end
  end
end

local function guildRow(guild)
  return {
    guild = guild.Id, title = guild.GuildName, rank = Text('guild.count', guild.CurPersonNum, guild.MaxPersonNum),
    icon = 'ui://Common/' .. guild.GuildIcon.Image, level = guild.Level, state = 'there',
    seen = guild.Apply and Text 'guild.asked' or guild.AutoApproval and Text 'guild.open' or '',
  }
end

-- Returns the row of the guild that was found by its name.
function Guild.SearchResult() return guildRow(manager.SearchGuild) end

-- Returns the values for GuildWnd. hasList: whether the lobby has sent the list of guilds
function Guild.Describe(hasList)
  local guild, others = manager.Guild, {}
  for _, other in pairs(manager.GuildsList) do table.insert(others, guildRow(other)) end
  if not manager.IsInGuild then
    return {
      me = 'stranger', crest = guild.GuildIcon.Image, name = Text 'guild.none', level = '',
      about = #others > 0 and Text 'guild.begin' or hasList and Text 'guild.beFirst' or '', notice = '', leads = false, honour = { 0, 1 }, open = false,
      people = {}, wishes = {}, others = others, cost = describeRequirements(), barred = banText(),
    }
  end
  local people, applicants = memberRows(guild.Members), Guild.CanManage() and memberRows(guild.Applys) or {}
  for _, row in ipairs(applicants) do row.rank = '' end
  return {
    me = 'member', leads = Guild.CanManage(), own = ownIndex(people), crest = guild.GuildIcon.Image, name = guild.GuildName,
    level = Text('guild.level', guild.Level, guild.CurPersonNum, guild.MaxPersonNum), about = guild.Describe, notice = guild.Notice,
    honour = { guild.Honor, math.max(manager.CostHonor, guild.Honor, 1) }, open = guild.AutoApproval,
    grows = manager:IsCanUpLevelGuild(), barred = banText(), people = people, wishes = applicants,
    others = others,
  }
end

-- Returns the actions for the menu of a player or guild.
function Guild.Actions(row)
  local actions = {}
  local function addAction(text, act) table.insert(actions, { title = Text(text), act = act }) end
  if row.guild then
    if not manager.IsInGuild then
      addAction('guild.join', function()
        Guild.Request('apply', { guildid = row.guild })
        Guild.Request 'list' -- The list now contains the guild, even if it was found by its name.
      end)
    end
    return actions
  end
  local role = tonumber(row.id)
  local function addRequest(text, kind, post)
    addAction(text, function() Guild.Request(kind, { targetroleid = role, post = post }) end)
  end
  if not manager:GetMemeberInfo(row.id) then
    addRequest('guild.accept', 'accept')
    addRequest('guild.refuse', 'refuse')
  elseif manager:IsPersonManage(row.id) then
    if manager.GuildPost == guildRanks.PostPresident then
      local isDeputy = manager:GetMemberGuildPost(row.id) == guildRanks.PostVicepresident
      addRequest(isDeputy and 'guild.toMember' or 'guild.toDeputy', 'appoint', isDeputy and member or deputy)
      addRequest('guild.toPresident', 'appoint', president)
    end
    addRequest('guild.remove', 'remove')
  end
  return actions
end

return Guild
