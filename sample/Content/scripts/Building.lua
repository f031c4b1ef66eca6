-- Building at home. The server decides what can be built. Buildings that were taken back are stored, and cost nothing when they
-- are placed again.

local GenerateMenuModel = require 'Model.GenerateMenuModel'
local Net = require 'Net'
local Notices = require 'Notices'
local Show = require 'Show'
local Task = require 'Task'
local Text = require 'Text'

local tables = CS.DBManager.Getinstance()

-- The id of gold, with which players pay for plans.
local gold <const> = 113

-- The colour of missing materials.
local red <const> = '#9c3f30'

-- The tabs, in the order of their numbers in the tables.
local tabs <const> = { 'plants', 'walls', 'things', 'floors', 'houses' }

-- The id for removing a floor.
local noFloor <const> = 0

local Building = {
  stored = {}, -- how many of each building are stored, by its id
  level = 1, -- the level of the home
  prosperity = 0, -- the prosperity of the home
}

-- The names of buildings whose plans the player has learned.
local learned = {}

-- Changes that are sent together as soon as the server has responded to the previous changes.
local pending, sentChanges = {}, nil

Net.Listen('Server_EnterGame_res', function() learned, pending, sentChanges = {}, {}, nil end)

local function sendChanges()
  sentChanges = next(pending) and pending
  if sentChanges then
    sentChanges.layout_id = Building.layouts and Building.layouts.curr_layout_id
    Net.Send('Client_Home_Build_Req', sentChanges)
  end
  pending = {}
end

local function requestChange(kind, change)
  pending[kind] = pending[kind] or {}
  table.insert(pending[kind], change)
  if not sentChanges then sendChanges() end
end

-- The connection was lost before the server answered. New buildings are requested again: if they already exist, there is no
-- room for another. All other changes are dropped, because the player sees what has happened, and the buildings may have new
-- ids.
Net.Listen('Server_Enter_Room_Rsp', function()
  if not sentChanges then return end
  local unanswered = { sentChanges, pending }
  pending = {}
  for _, changes in ipairs(unanswered) do
    for _, kind in ipairs { 'build', 'place' } do
      for _, change in ipairs(changes[kind] or {}) do requestChange(kind, change) end
    end
  end
  sentChanges = nil
end)

-- The server sends this when players enter their home, and after each change.
Net.Listen('Server_Home_Building_Bag', function(bag)
  Building.stored = {}
  for _, stored in ipairs(bag.allitems) do Building.stored[stored.building_id] = stored.num end
  sendChanges()
end)

Net.Listen('Server_Home_Layout_Info', function(info) Building.layouts = info end)

-- The kind of activity at home that says who may visit. HomeSettingWnd has the choices.
local visitSetting <const> = 2

Net.Listen('Server_Home_Activity', function(news)
  for _, activity in ipairs(news.activities) do
    if activity.activity_type == visitSetting then Building.visits = math.tointeger(activity.activity_config) end
  end
end)

-- The level that the player has requested, and the seconds that the screen effect for a new level lasts.
local requestedLevel
local celebrationTime <const> = 4

local function celebrate()
  local screen = CS.GameApp.Instance.LevelManager.CameraCtrl.CameraEffect
  screen.HomeLevelupEffect = true
  Task.Start(function()
    Task.Wait(celebrationTime)
    screen.HomeLevelupEffect = false
  end)
end

Net.Listen('Server_Home_Level', function(home)
  Building.level = home.homelv
  if requestedLevel == home.homelv then celebrate() end
  requestedLevel = nil
end)

Net.Listen('Server_Homeprosper_Update', function(home) Building.prosperity = home.prosper end)

Net.Listen('Server_ALL_Home_Unlock_Recipe', function(all)
  learned = {}
  for _, name in ipairs(all.recipe_name) do learned[name] = true end
end)

Net.Listen('Server_UnLock_Home_Recipe_Rsp', function(response)
  if response.ret == 0 then learned[response.blueprint] = true end
end)

-- The weather that only exists on the client: sunshine at any time of day.
local sunny <const> = 4

local function updateSunshine()
  local sky, me = CS.WeatherManager.Instance.WeatherObj, CS.GameApp.Instance.UnitManager.Self
  if not sky or not me or not Building.setting or CS.GameApp.Instance.LevelManager.LevelType ~= CS.LevelTypeE.home then return end
  local kinds, before = CS.WeatherData.HomeWeatherType, sky.HomeWeather
  sky:SetHomeWeather(Building.setting.weather_id == sunny and kinds.sunny or kinds.none)
  if sky.HomeWeather == kinds.sunny and before ~= kinds.sunny then sky:CreateHomeSunnyPrefab(me.Skin.Position) end
end

CS.GameApp.Instance:AddEventListener('LevelMsg_LoadSceneComplete', updateSunshine)

-- Plays the music that the owner has chosen, or the usual music again when nothing is chosen any more. The music continues when
-- only other settings have changed.
Net.Listen('Server_Update_HomeSetting_Rsp', function(response)
  local before, sounds = Building.setting, CS.SoundManager.Instance
  Building.setting = response.setting
  updateSunshine()
  local chosen = tables:GetReshome_BGMplayer(response.setting.bgm_id)
  local music = chosen and chosen.Bgm or before and before.bgm_id ~= 0 and CS.SoundEvent.BGMHome
  if not music or sounds:BPlaying(sounds.m_StageCamera, music) then return end
  sounds:StopAllBGM(CS.StopMode.AllowFadeout)
  sounds:PlayBGM(music)
end)

-- Returns the materials as images with their amounts, red if there are too few; the name of the first missing material; and all their
-- names and amounts.
function Building.Cost(material)
  local bags, cost, missing, names = CS.GameApp.Instance.GameData.Self.BagData, '', nil, {}
  for id, count in material:gmatch '(%d+),(%d+)' do
    local item = tables:GetResitem_template(math.tointeger(id))
    local name = Text('goods.' .. item.Name)
    table.insert(names, ('%s × %s'):format(name, count))
    if bags:FindItem(item.Name) < math.tointeger(count) then
      missing = missing or name
      count = ('[color=%s]%s[/color]'):format(red, count)
    end
    cost = cost .. ('<img src="ui://Resources/%s" width="18" height="18"/>%s '):format(item.Icon, count)
  end
  return cost, missing, table.concat(names, '\n')
end

-- Returns why something can't be built yet, and the offer to learn it for HomeLevelupWnd. Nil if it can be built.
local function findLock(row)
  if row.Homelevel > Building.level then return Text('build.early', row.Homelevel) end
  if row.Blueprint == 0 or learned[row.Structurename] then return end
  local cost, missing = Building.Cost(gold .. ',' .. row.Blueprint) -- the field "Blueprint" is the price of the plan
  return Text 'build.learnFirst', {
    title = Text('goods.' .. row.Structurename), caption = Text 'build.learn', cost = cost, missing = missing,
    brings = Text 'build.learnBrings',
    act = function() Net.Send('Client_UnLock_Home_Recipe_Req', { blueprint = row.Structurename }) end,
  }
end

-- Returns the animation of a building's preview.
local function poseOf(build)
  local figure = tables:GetResanimAsset_defaultList().PrefabAnimAsset[build]
  return figure and figure.DefaultAnim or 'idle'
end

-- Returns the figure, animation and required space of a building's preview. The servers have the same rule for the space.
function Building.PreviewOf(name)
  local _, row = tables:GetReshomestructureList():GetResData(name)
  local figure = row and tables:GetReshomestructure_global(row.ID).Build or name
  local radius = CS.GameApp.Instance.GameData.StaticPrefabsData.colliderRadius[name] or 0
  return figure, poseOf(figure), row and row.MinSpacing or math.max(0.5, radius)
end

-- at: a position on the screen, in pixels from the upper left corner
function Building.GroundAt(at) return CS.WorldMapManager.ScreenToWorldPos(CS.Vector2(at.X, CS.Screen.Height - at.Y)) end

-- Shows beside the pointer whether something can be placed there. lowest: the lower edge of the free part of the view
function Building.ShowHint(hint, at, text, good, lowest)
  Show.Values(hint, { title = text, state = good and 'good' or 'bad' })
  local view, gap, edge = hint.Parent, 24, 8
  local corner = view:GlobalToLocal(at)
  local x = corner.X + gap
  if x + hint.Width >= view.Width then x = corner.X - gap - hint.Width end
  hint:SetXY(x, math.min(corner.Y + gap, (lowest or view.Height) - hint.Height - edge))
  hint.Visible = true
end

-- Whether structures of this kind are built in lines, like fences.
function Building.StandsInLine(look) return tabs[look.Tab] == 'walls' end

-- Whether a structure can be rotated: fences and plots of soil can. All others have a single drawing, which can only be
-- mirrored.
function Building.CanRotate(look) return Building.StandsInLine(look) or look.Structure:find 'farmplot$' ~= nil end

-- Returns all buildings by tab, as BuildWnd shows them.
function Building.Buildings()
  local ids, pieces = {}, {}
  for id, row in pairs(tables:GetReshomestructureList().dictTable) do
    -- Some buildings are only upgrades of others. They can't be built, but stored ones can be placed again.
    if row.Material ~= '' or Building.stored[id] then table.insert(ids, id) end
  end
  table.sort(ids)
  for _, tab in ipairs(tabs) do pieces[tab] = {} end
  for _, id in ipairs(ids) do
    local row, look = tables:GetReshomestructure(id), tables:GetReshomestructure_global(id)
    local stored = Building.stored[id]
    local cost, missing, materials = Building.Cost(row.Material)
    local lock, planOffer
    if not stored then lock, planOffer = findLock(row) end
    table.insert(pieces[tabs[look.Tab]], {
      id = id, prefab = look.Build, pose = poseOf(look.Build), space = row.MinSpacing, inLine = Building.StandsInLine(look),
      floor = tabs[look.Tab] == 'floors', plant = tabs[look.Tab] == 'plants',
      canRotate = Building.CanRotate(look), title = Text('goods.' .. row.Structurename), icon = 'ui://Build/' .. look.Listpicture,
      cost = stored and Text('build.stored', stored) or lock or cost, missing = not stored and missing or nil,
      materials = not stored and materials or nil,
      state = lock and 'locked' or (stored or not missing) and 'ready' or 'missing', planOffer = planOffer,
    })
  end
  return pieces
end

-- The server expects positions in hundredths.
local function positionOf(info)
  return { x = math.floor(info.buildPos.X * 100 + 0.5), z = math.floor(info.buildPos.Z * 100 + 0.5), dir = info.rotation }
end

-- piece: an entry of Building.Buildings. info: the position and rotation of the preview
function Building.Place(piece, info)
  local change, stored = positionOf(info), Building.stored[piece.id]
  change.building_id = piece.id
  if stored then Building.stored[piece.id] = stored > 1 and stored - 1 or nil end
  requestChange(stored and 'place' or 'build', change)
end

function Building.Move(unitId, info)
  local change = positionOf(info)
  change.obj_id = unitId
  requestChange('move', change)
end

-- Returns what the player needs to reach before unlocking the land. Nil if nothing is missing.
local function missingRequirement(land)
  local needs = land.Config
  if not land.ConditionHomeLv then return Text('home.needsHome', needs.OpenHomeLevel) end
  if not land.ConditionLv then return Text('home.needsLevel', needs.OpenLevel) end
  if not land.ConditionMission then return Text('home.needsTask', Text(tables:GetResTask(needs.NeedTask).Title)) end
end

-- If the connection is lost before the server answers, the request is repeated after reconnecting.
local function unlockLand(tile)
  local request = CS.Client_HomeMap_Unlock()
  request.Mapidx = tile
  CS.GameApp.Instance.MsgRepeatManager:AddRepeatMsg(CS.ClientMessageID.ClientHomeMapUnlock, request)
  Net.Send('Client_HomeMap_Unlock', { mapidx = tile })
end

Net.Listen('Server_Ready_Rsp', function() CS.GameApp.Instance.MsgRepeatManager:InvokeRepeatMsg() end)

-- Returns the offer to unlock a piece of land for HomeLevelupWnd. tile: its number
function Building.LandOffer(tile)
  local land = CS.HomeWorldMap.Instance:GetTile(tile)
  local cost, missing = Building.Cost(land.Config.NeedItem)
  return {
    title = Text 'home.more', caption = Text 'home.open', cost = cost, missing = missing, requirement = missingRequirement(land),
    brings = Text 'home.openBrings',
    act = function() unlockLand(tile) end,
  }
end

function Building.Store(unitId)
  requestChange('recycle', { obj_id = unitId })
end

function Building.RemoveFloor(place)
  requestChange('build', { building_id = noFloor, x = math.floor(place.X * 100), z = math.floor(place.Z * 100) })
end

-- Changes a building to its next look. Only the server knows which looks it can have.
local restyledBuilding

function Building.ChangeLook(unit)
  restyledBuilding = unit
  Net.Send('Client_Buildskin_Req', { obj_id = unit.Data.UserObjId })
end

Net.Listen('Server_Buildskin_Rsp', function(looks)
  local names, next = {}, 1
  for index, id in ipairs(looks.skin_id) do
    names[index] = tables:GetResHomeStructureAvatar(id).Avatar
    if names[index] == restyledBuilding.Data.Build then next = index % #looks.skin_id + 1 end
  end
  if not names[next] then return Notices.Show(Text 'build.plain') end
  Net.Send('Client_Change_Buildskin_Req', { obj_id = restyledBuilding.Data.UserObjId, skin_name = names[next] })
end)

-- Returns the offer to upgrade a building for HomeLevelupWnd. structure: its id in the tables
function Building.UpgradeOffer(structure, unitId)
  local level = tables:GetReshomestructurelevel(structure)
  local cost, missing = Building.Cost(level.Need)
  return {
    title = Text('goods.' .. tables:GetReshomestructure_global(level.NextStructure).Structure),
    caption = Text 'home.improve', cost = cost, missing = missing, brings = Text 'home.improveBrings',
    act = function()
      local units = CS.GameApp.Instance.UnitManager
      units.Self.State:OnHeroBuilding(unitId)
      units:HideHomestructureNearly(unitId)
      Net.Send('Client_Upgrade_Building_Req', { obj_id = unitId })
    end,
  }
end

-- Lists what a level of the home unlocks.
local function unlockedBy(level)
  local names = {}
  for _, row in pairs(tables:GetReshomestructureList().dictTable) do
    if row.Homelevel == level then table.insert(names, Text('goods.' .. row.Structurename)) end
  end
  table.sort(names)
  table.insert(names, Text 'home.fartherLand')
  return Text('home.brings', table.concat(names, ', '))
end

-- Returns the offer for the next level of the home for HomeLevelupWnd. Nil at the highest level.
function Building.HomeLevelOffer()
  local row = tables:GetReshomelevel(Building.level + 1)
  if not row then return end
  local cost, missing = Building.Cost(row.NeedItem)
  local house = Text('goods.' .. row.NeedBuilding)
  return {
    title = Text('home.level', row.Level), caption = Text 'home.rise', cost = cost, brings = unlockedBy(row.Level),
    missing = GenerateMenuModel.GetBuildingCount(row.NeedBuilding) == 0 and house or missing,
    act = function()
      if requestedLevel == row.Level then return end -- the server would add another level
      requestedLevel = row.Level
      Net.Send 'Client_Home_LvUp'
    end,
  }
end

local notEnough <const> = 2

Net.Listen('Server_Upgrade_Building_Rsp', function(response)
  CS.GameApp.Instance.UnitManager:ShowHomestructureNearly()
  if response.ret == notEnough then Notices.Show(Text 'build.lacking') end
end)

return Building
