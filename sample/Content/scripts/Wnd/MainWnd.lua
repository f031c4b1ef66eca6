-- The main window: the player's condition, the time of day, and the buttons for all other windows. Parts stay hidden until the
-- game knows their values.

local Window = require 'Window'
local Interaction = require 'Interaction'
local Bars = require 'Bars'
local DamageNumbers = require 'DamageNumbers'
local CommunityBoard = require 'CommunityBoard'
local Bosses = require 'Bosses'
local Buffs = require 'Buffs'
local Dungeon = require 'Dungeon'
local Chat = require 'Chat'
local LowSanity = require 'LowSanity'
local DungeonMap = require 'DungeonMap'
local Guide = require 'Guide'
local Guild = require 'Guild'
local HealthWarning = require 'HealthWarning'
local QuickSlots = require 'QuickSlots'
local Rescue = require 'Rescue'
local Home = require 'Home'
local LoginFlow = require 'LoginFlow'
local Look = require 'Look'
local TargetMarks = require 'TargetMarks'
local NamePlates = require 'NamePlates'
local NewFriends = require 'NewFriends'
local News = require 'News'
local Notices = require 'Notices'
local Photo = require 'Photo'
local PlayerMenu = require 'PlayerMenu'
local Show = require 'Show'
local NpcSigns = require 'NpcSigns'
local SignIn = require 'SignIn'
local Skills = require 'Skills'
local Minimap = require 'Minimap'
local SpeechBubbles = require 'SpeechBubbles'
local Quests = require 'Quests'
local Team = require 'Team'
local Text = require 'Text'
local DirectionArrow = require 'DirectionArrow'
local WeaponGlow = require 'WeaponGlow'
local Weather = require 'Weather'

local MainWnd = Window.Of 'MainWnd'
MainWnd.isBackground = true

-- The server's parts of the day. Each is divided evenly between its names.
local partsOfDay <const> = {
  { type = 'Day', names = { 'hud.morning', 'hud.noon', 'hud.afternoon' } },
  { type = 'Dusk', names = { 'hud.dusk' } },
  { type = 'Night', names = { 'hud.night' } },
}

-- Buttons that only open a window, and their keys.
local windowButtons <const> = {
  { button = 'menu', key = 'Escape', window = 'SettingWnd' },
  { button = 'friends', key = 'O', window = 'FriendsWnd' },
  { button = 'mail', key = 'L', window = 'MailWnd' },
  { button = 'guild', key = 'U', window = 'GuildWnd' },
}

function MainWnd:Init()
  if Dungeon.IsInside() then DungeonMap(self) else Minimap(self) end
  Quests.ShowTracker(self)
  for _, entry in ipairs(windowButtons) do self:OnButtonOrKey(entry.button, entry.key, entry.window) end
  for _, event in ipairs {
    'MailMsg_Exist_NoRead', 'LevelMsg_OnRefreshFriendsList', 'LevelMsg_OnChangeGuildInfo', 'LevelMsg_FunctionStateTipNum',
  } do
    self:OnEvent(event, function() self:UpdateNews() end)
  end
  self:OnEvent('AddFriends', function(count)
    Notices.Show(Text('friends.new', count, CS.FriendsManager.GetInstance().MaxFriendsNum))
  end)
  self:OnEvent('LevelMsg_ClickOnPlayer', function(unit)
    PlayerMenu.Open(self, { id = ('%d'):format(unit.Data.UserId), name = unit.Data.Name, state = 'there' })
  end)
  self.chat = Chat.ShowLatest(self)
  QuickSlots(self)
  Home(self)
  Dungeon.HandleEvents(self)
  Buffs(self)
  Interaction(self)
  self.stopSkills = Skills(self)
  self:OnMessage('Server_AnimState_Update', function(change) self:UpdatePortrait(change.obj_id) end)
  self:OnEvent('OnJAnimAssetsLoadComplete', function(id) self:UpdatePortrait(id) end)
  self:OnMessage('Server_Day_Change_Ntf', function() self:UpdateTimeOfDay() end)
  self:Every(5, function() self:UpdateTimeOfDay() end)
  self:Every(1, function() self:PlayBattleMusic() end)
  self:OnEvent('Game_Language_Changed', function() self:UpdateTimeOfDay() end)
  self:OnKey('T', function() uiMgr:ToggleWindow('TeamWnd', 'T') end)
  for _, event in ipairs { 'LevelMsg_OnTeamChanged', 'LevelMsg_OnTeamHealthChanged' } do
    self:OnEvent(event, function() self:Draw { team = Team.OtherMembers() } end)
  end
  local player = CS.GameApp.Instance.UnitManager.Self
  if player then CS.FriendsManager.GetInstance():Init(player.Data.UserObjId) end
  NamePlates.Show(self)
  SpeechBubbles(self)
  DamageNumbers(self)
  HealthWarning(self)
  NpcSigns(self)
  DirectionArrow(self)
  Guide.HandleEvents(self)
  TargetMarks(self)
  Bosses(self)
  LowSanity(self)
  WeaponGlow(self)
  Weather(self)
  Rescue(self)
  SignIn(self)
  Photo(self)
  self:OnKey('N', CommunityBoard)
end

function MainWnd:Disposed() self.stopSkills() end

function MainWnd:Shown()
  self:Draw {
    menu = { title = 'Esc' }, player = CS.RoleManager.Instance:GetRoleNickName(),
    look = LoginFlow.CurrentRole(),
  }
  local player = CS.GameApp.Instance.UnitManager.Self
  if player then self:UpdatePortrait(player.Data.UserObjId) end
  self:UpdateTimeOfDay()
  self:UpdateNews()
  if #Team.members > 0 then self:Draw { team = Team.OtherMembers() } end -- the members may be from an earlier room
  Bars(self)
  self:ShowLevel()
  CS.GameApp.Instance:DispatchEvent('GameLoginEnterLobby', CS.ChatManager.GetInstance().CurrentUserID) -- for voice messages
  Team.ConnectVoice()
end

-- Shows what the player wears, when the figure of a unit has changed. Until it has loaded, the portrait shows the character's own look.
function MainWnd:UpdatePortrait(unitId)
  local player = CS.GameApp.Instance.UnitManager.Self
  if player and player.Data.UserObjId == unitId and not player.Skin.FirstLoadLock then
    Look.ShowUnitFace(self:Child 'portrait.face.figure', player)
  end
end

function MainWnd:ShowLevel()
  local player, type = CS.GameApp.Instance.GameData.Self.PlayerSelf, CS.ValueType.PropNewLevel
  if not player then return end
  local previousLevel
  local function update(change)
    local level = (change and change.Data or player.Data.Prop):GetPropUint(type, 1)
    if previousLevel and level > previousLevel then News({ title = Text('team.level', level), note = Text 'hud.grown' }, 'talent') end
    previousLevel = level
    self:Show { level = { title = level } }
  end
  self:OnProperty(player.Data.UserObjId, type, update)
  update()
end

-- Marks buttons for new friends, friend requests, guild applications and unread letters.
function MainWnd:UpdateNews()
  local function mark(key, isNew) return { title = key, news = isNew and { title = '!' } } end
  self:Draw {
    friends = mark('O', NewFriends.exist or CS.FriendsManager.GetInstance().ApplyFriendsList.Count > 0),
    mail = mark('L', CS.MailManager.Instance:IsExistMailRead()),
    guild = mark('U', Guild.HasApplications()),
  }
end

-- Plays music during a fight. The music ends by itself a moment after the last attack.
function MainWnd:PlayBattleMusic()
  local me = CS.GameApp.Instance.UnitManager.Self
  if me and me:InFightState() then me:StartBattleBgm() end
end

-- Explains before the first night how to fight in the dark, unless the player already holds a light. Waits while another window is open.
local function explainNight()
  if uiMgr:TopWindow() then return end
  local player = CS.GameApp.Instance.UnitManager.Self
  local hasLight = player and player.Data.Prop:GetPropUint(CS.ValueType.PropLightRadius, 0) > 0
  if player and not hasLight then Guide.Explain 'night' end
end

function MainWnd:UpdateTimeOfDay()
  if Dungeon.IsInside() then return end -- a dungeon shows the number of the floor instead
  local weather = CS.GameApp.Instance.GameData.CurLevelData.weatherData
  if weather.PassDay == 0 then return self:Show { hour = false } end -- not known yet
  if weather.DayType ~= CS.day_night_type.Day then explainNight() end
  self:Child('season').Tooltips = weather:GetSeasonString()
  for index, part in ipairs(partsOfDay) do
    if weather.DayType == CS.day_night_type[part.type] then
      local remaining = (weather.NextDayStatusTime - CS.UtilFunc.ServerNow()) / weather.PeriodsTimes[index - 1]
      local nameIndex = math.ceil((1 - remaining) * #part.names)
      self:Draw { hour = Text('hud.day', weather.PassDay, Text(part.names[math.max(1, math.min(nameIndex, #part.names))])) }
    end
  end
end

-- The maximum height of the chat's lines, and the space between them and the edge of their background.
local maxChatHeight <const>, edge <const> = 128, 6

-- Functions for values that Show can't draw.
local drawSpecial = {}

function drawSpecial:look(card)
  Look.ShowFace(self:Child 'portrait.face.figure', card)
end

function drawSpecial:team(mates)
  self:Fill('team', mates, function(row, mate)
    Show.Values(row, { title = mate.name, health = mate.health, state = mate.state or 'here' })
    Look.ShowFace(row:GetChild 'portrait.face.figure', mate.look)
    row:GetChild('portrait').OnClick:Set(function()
      PlayerMenu.Open(self, { id = ('%d'):format(mate.id), name = mate.name, state = mate.state ~= 'away' and 'there' })
    end)
  end)
end

function drawSpecial:cast(work)
  self:Show { cast = work.done }
  self:Child('cast.name').Text = work.name
end

function drawSpecial:chat(lines)
  self:Child('chat').Visible = true
  local list, ground = self:Child 'chat.lines', self:Child 'chat.ground'
  local heights = {}
  Show.Rows(list, lines, function(row, line)
    local text = CS.RichText.Escape(line.text)
    row.Text = line.by and ('[color=%s]%s:[/color] %s'):format('#eec476', CS.RichText.Escape(line.by), text) or text
    table.insert(heights, row.Height + list.LineGap)
  end)

  -- Shows only messages that fit completely, or else the end of the last message. While the player types, the mouse wheel scrolls to the
  -- others.
  local height, above = 0, #heights
  while above > 0 and height + heights[above] <= maxChatHeight do
    height, above = height + heights[above], above - 1
  end
  if height == 0 then height = maxChatHeight end
  list.Height, list.Y = height, maxChatHeight - height
  ground.Visible, ground.Height, ground.Y = #lines > 0, height + 2 * edge, list.Y - edge
end

-- Draws some of the values. All others stay as they are.
function MainWnd:Draw(hud)
  for name, value in pairs(hud) do
    if drawSpecial[name] then drawSpecial[name](self, value) else self:Show { [name] = value } end
  end
end

return MainWnd
