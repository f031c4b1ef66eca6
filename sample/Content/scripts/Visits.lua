-- Messages between the guests and the owner of a home.

local AskPlayer = require 'Invitations'
local LoginFlow = require 'LoginFlow'
local Net = require 'Net'
local News = require 'News'
local Notices = require 'Notices'
local Text = require 'Text'
local Items = require 'Items'

local manager = CS.HomeVisitorManager.Instance

local Visits = {}

local arrived <const> = 1

-- The type of an entry in the guest book that the owner hasn't seen: a visit, or an item that was taken.
local newVisit <const>, itemTaken <const> = 1, 2

-- Friends whose last invitation was refused. After another refusal, the server blocks their invitations for a while.
local declined = {}

-- The owner of the home that the player is visiting.
local visitedOwner

-- Invitations by friends whose names aren't known yet, as happens after reconnecting.
local unknownHosts = {}

Net.Listen('Server_EnterGame_res', function() declined, visitedOwner, unknownHosts = {}, nil, {} end)

-- Called before the player leaves on purpose.
function Visits.OnLeave() visitedOwner = nil end

-- Players who arrive in the valley without having left on purpose get the message that the home was closed. Entering a house doesn't
-- count as leaving the home.
function Visits.OnArrival(levelType)
  if levelType == CS.LevelTypeE.interior then return end
  if visitedOwner and levelType == CS.LevelTypeE.common then Notices.Show(Text('home.alone', visitedOwner)) end
  visitedOwner = nil
end

-- Whether the player is at this character's home, or in the house there.
local function isAtHomeOf(role)
  local levels, room = CS.LevelTypeE, CS.GameApp.Instance.GameData.CurLevelData
  return room.CurMasterID == role and (room.LevelType == levels.home or room.LevelType == levels.interior)
end

local function askToVisit(invitation)
  local host = invitation.uid
  local friend = CS.FriendsManager.GetInstance():FindPersonInfo(host)
  local isKnown = friend and friend.Name ~= ''
  unknownHosts[host] = not isKnown and invitation or nil
  if not isKnown then return end
  local function respond(isYes)
    Net.SendLobby('Client_InviteAck', {
      inviteduid = host, seq = invitation.seq, accept = isYes, block = not isYes and declined[host] == true,
    })
    declined[host] = not isYes
  end
  AskPlayer {
    text = Text('home.invites', friend.Name), yes = Text 'friends.visit', from = host, id = 'home ' .. host,
    settle = function()
      local isThere = isAtHomeOf(tonumber(host))
      if isThere then respond(true) end
      return isThere
    end,
    act = function()
      respond(true)
      LoginFlow.Visit(tonumber(host))
    end,
    refuse = function() respond(false) end,
  }
end

Net.Listen('Server_InviteNotify', askToVisit)

CS.GameApp.Instance:AddEventListener('LevelMsg_OnRefreshFriendsList', function()
  for _, invitation in pairs(unknownHosts) do askToVisit(invitation) end
end)

-- A friend has accepted the player's invitation, and would arrive at an empty home.
Net.Listen('Server_InviteAckNotify', function(answer)
  local friend = CS.FriendsManager.GetInstance():FindPersonInfo(answer.inviteuid)
  if not answer.accept or not friend then return end
  AskPlayer {
    text = Text('home.awaits', friend.Name), yes = Text 'home.go', from = answer.inviteuid, id = 'guest ' .. answer.inviteuid,
    settle = function() return isAtHomeOf(CS.GameApp.Instance.GameData.Self.SelfUserId) end,
    act = LoginFlow.GoHome, refuse = function() end,
  }
end)

-- Welcomes a guest and shows the button to like the home. The owner's name may arrive before or after the window opens.
function Visits.WelcomeGuest(wnd)
  local isGreeted, likes = false, manager.LikeNum
  local function showLikes(count)
    likes = count
    wnd:Show { like = true }
    wnd:Child('like').Tooltips = Text('home.like', count)
  end
  local function showHomeName()
    local name = manager.HostHomeName
    if name ~= '' then Notices.Show(Text('home.called', name)) end -- in quotes, because the owner chose it
  end
  local function welcome()
    if manager.RoleId == 0 then return end
    showLikes(manager.LikeNum)
    wnd:Child('like').Enabled = not manager.Like
    if isGreeted then return end
    isGreeted = true
    visitedOwner = manager.HostName
    Notices.Show(Text('home.guest', manager.HostName))
    showHomeName()
    Notices.Show(Text('home.level', manager.HomeLevel) .. '. ' .. Text('home.worth', manager.HomeProsper))
  end
  wnd:OnMessage('Server_Alter_List', welcome)
  wnd:OnMessage('Server_Home_Info', showHomeName)
  wnd:OnMessage('Server_Update_Popularity', function(home) showLikes(home.liketimes) end)
  wnd:OnEvent('Game_Language_Changed', function() showLikes(likes) end)
  wnd:OnMessage('Server_Get_Reward_Info', function(taken)
    Notices.Show(taken.error_code ~= 0 and Text 'home.tookAll'
      or Text('home.took', Items.Name(taken.reward), taken.maxtimes - taken.times))
  end)
  wnd:OnMessage('Server_Add_Home_Like_Rsp', function() Notices.Show(Text 'home.likeSent') end)
  wnd:OnClick('like', function() Net.Send 'Client_Add_Home_Like_Req' end)
  welcome()
end

-- A gloombell in the home gives presents to the owner and to guests.
function Visits.ShowGifts(wnd)
  wnd:OnMessage('Server_Get_Elf_Reward_Rsp', function(present)
    if present.roleid == CS.GameApp.Instance.GameData.Self.PlayerSelf.Data.UserId then Notices.Show(Text 'home.gift') end
  end)
  wnd:OnMessage('Server_Home_Spawn_Time', function(next)
    Notices.Show(Text('home.noGift', math.ceil((next.spawntime - CS.UtilFunc.ServerNow()) / 3600)))
  end)
end

-- Notifies the owner of guests who arrive or leave, even inside the house.
Net.Listen('Server_Visitor_Join_Leave_Home', function(visit)
  if visit.status == arrived then
    News({ title = visit.name, note = Text 'home.comes' }, 'visitor')
  else
    Notices.Show(Text('home.left', visit.name))
  end
end)

-- Notifies the owner of earlier guests.
function Visits.ReportVisitors(wnd)
  local likes = manager.HomePopular
  wnd:OnMessage('Server_Update_Popularity', function(home)
    if home.value > likes then Notices.Show(Text('home.liked', home.value)) end
    likes = home.value
  end)
  local function reportVisits()
    local names, known = {}, {}
    for _, entry in pairs(manager.HomeLogs.Visitors) do
      local visit = CS.HomeVisitorLog(entry)
      if visit.Type == itemTaken then Notices.Show(Text('home.missing', visit.HomeLogName, Items.Name(visit:ParaKey(0)))) end
      if visit.Type == newVisit and not known[visit.HomeLogName] then table.insert(names, visit.HomeLogName) end
      known[visit.HomeLogName] = true
    end
    if #names > 0 then Notices.Show(Text('home.visited', table.concat(names, ', '))) end
  end
  wnd:OnMessage('Server_Get_Visitor_List', reportVisits)
  reportVisits()
end

return Visits
