-- What can be built at home, and the requests to the server, which decides. What was taken back waits in a store and costs nothing.

local GenerateMenuModel = require 'Model.GenerateMenuModel'
local Net = require 'Net'
local Notices = require 'Notices'
local Show = require 'Show'
local Task = require 'Task'
local Text = require 'Text'

local tables = CS.DBManager.Getinstance()

-- Plans are paid with it.
local gold <const> = 113

-- What there is too little of.
local red <const> = '#9c3f30'

-- The tabs as the tables count them. From those of the first one, plants, there is nothing to fetch until they are ripe.
local kinds <const> = { 'plants', 'walls', 'things', 'floors', 'houses' }

-- What isn't built, but is there when a floor is taken away.
local bare <const> = 0

local Building = {
  store = {}, -- by number of a piece: how many wait
  level = 1, -- of the home
  worth = 0, -- all that stands there
}

-- Pieces whose plans the player has learned, by their names.
local learned = {}

-- What the player wishes while the server still works on what he wished before goes there together.
local wishes, sent = {}, nil

-- Another role builds nothing of it.
Net.Hear('Server_EnterGame_res', function() learned, wishes, sent = {}, {}, nil end)

local function send()
  sent = next(wishes) and wishes
  if sent then
    sent.layout_id = Building.layouts and Building.layouts.curr_layout_id
    Net.Send('Client_Home_Build_Req', sent)
  end
  wishes = {}
end

local function wish(kind, one)
  wishes[kind] = wishes[kind] or {}
  table.insert(wishes[kind], one)
  if not sent then send() end
end

-- His line was lost before he had an answer. What he has set up is asked for again: if it stands already, there is no room for another.
-- What was to become of things that stand he sees himself, and by now they may have other numbers.
Net.Hear('Server_Enter_Room_Rsp', function()
  if not sent then return end
  for _, kind in ipairs { 'build', 'place' } do
    for _, one in ipairs(sent[kind] or {}) do wish(kind, one) end
  end
  sent = nil
end)

-- It comes to everybody who enters his home, and after each answer.
Net.Hear('Server_Home_Building_Bag', function(bag)
  Building.store = {}
  for _, stored in ipairs(bag.allitems) do Building.store[stored.building_id] = stored.num end
  send()
end)

Net.Hear('Server_Home_Layout_Info', function(info) Building.layouts = info end)

-- What goes on at home, by its kind. One says who may come to visit, as HomeSettingWnd counts the choices.
local guests <const> = 2

Net.Hear('Server_Home_Activity', function(news)
  for _, activity in ipairs(news.activities) do
    if activity.activity_type == guests then Building.visits = math.tointeger(activity.activity_config) end
  end
end)

-- The level that the player has asked for, and so many seconds the whole screen celebrates it.
local wished
local feast <const> = 4

local function celebrate()
  local screen = CS.GameApp.Instance.LevelManager.CameraCtrl.CameraEffect
  screen.HomeLevelupEffect = true
  Task.Start(function()
    Task.Wait(feast)
    screen.HomeLevelupEffect = false
  end)
end

Net.Hear('Server_Home_Level', function(home)
  Building.level = home.homelv
  if wished == home.homelv then celebrate() end
  wished = nil
end)

Net.Hear('Server_Homeprosper_Update', function(home) Building.worth = home.prosper end)

Net.Hear('Server_ALL_Home_Unlock_Recipe', function(all)
  learned = {}
  for _, name in ipairs(all.recipe_name) do learned[name] = true end
end)

Net.Hear('Server_UnLock_Home_Recipe_Rsp', function(answer)
  if answer.ret == 0 then learned[answer.blueprint] = true end
end)

-- Weathers are the server's, but for one: sunshine at any hour is the client's own.
local sunny <const> = 4

local function lightHome()
  local sky, me = CS.WeatherManager.Instance.WeatherObj, CS.GameApp.Instance.UnitManager.Self
  if not sky or not me or not Building.setting then return end
  local kinds, before = CS.WeatherData.HomeWeatherType, sky.HomeWeather
  sky:SetHomeWeather(Building.setting.weather_id == sunny and kinds.sunny or kinds.none)
  if sky.HomeWeather == kinds.sunny and before ~= kinds.sunny then sky:CreateHomeSunnyPrefab(me.Skin.Position) end
end

CS.GameApp.Instance:AddEventListener('LevelMsg_LoadSceneComplete', lightHome)

-- The music is for each client to play. It goes on when something else was changed.
Net.Hear('Server_Update_HomeSetting_Rsp', function(answer)
  local before, sounds = Building.setting, CS.SoundManager.Instance
  Building.setting = answer.setting
  lightHome()
  local chosen = tables:GetReshome_BGMplayer(answer.setting.bgm_id)
  local music = chosen and chosen.Bgm or before and before.bgm_id ~= 0 and CS.SoundEvent.BGMHome
  if not music or sounds:BPlaying(sounds.m_StageCamera, music) then return end
  sounds:StopAllBGM(CS.StopMode.AllowFadeout)
  sounds:PlayBGM(music)
end)

-- The materials of a piece as pictures with how many it takes, red where there are too few, and the first one that is missing.
function Building.Cost(material)
  local bags, cost, missing = CS.GameApp.Instance.GameData.Self.BagData, '', nil
  for id, count in material:gmatch '(%d+),(%d+)' do
    local good = tables:GetResitem_template(math.tointeger(id))
    if bags:FindItem(good.Name) < math.tointeger(count) then
      missing = missing or Text('goods.' .. good.Name)
      count = ('[color=%s]%s[/color]'):format(red, count)
    end
    cost = cost .. ('<img src="ui://Resources/%s" width="18" height="18"/>%s '):format(good.Icon, count)
  end
  return cost, missing
end

-- Why a piece can't be built yet, if that is so, and how the player would learn it, as HomeLevelupWnd offers it.
local function lockOf(row)
  if row.Homelevel > Building.level then return Text('build.early', row.Homelevel) end
  if row.Blueprint == 0 or learned[row.Structurename] then return end
  local cost, missing = Building.Cost(gold .. ',' .. row.Blueprint)
  return Text 'build.unknown', {
    title = Text('goods.' .. row.Structurename), does = Text 'build.learn', cost = cost, missing = missing,
    brings = Text 'build.learnBrings',
    act = function() Net.Send('Client_UnLock_Home_Recipe_Req', { blueprint = row.Structurename }) end,
  }
end

-- What the figure of a piece plays while it hangs at the pointer.
local function poseOf(build)
  local figure = tables:GetResanimAsset_defaultList().PrefabAnimAsset[build]
  return figure and figure.DefaultAnim or 'idle'
end

-- How something is seen before it stands: its figure, what that plays, and how much room it needs.
function Building.Look(name)
  local _, row = tables:GetReshomestructureList():GetResData(name)
  local figure = row and tables:GetReshomestructure_global(row.ID).Build or name
  return figure, poseOf(figure), row and row.MinSpacing or 0.5
end

-- at: in pixels from the window's top left
function Building.GroundAt(at) return CS.WorldMapManager.ScreenToWorldPos(CS.Vector2(at.X, CS.Screen.Height - at.Y)) end

-- Says beside the pointer whether something can stand there. lowest: where the view's free part ends, if others lie below it
function Building.Advise(hint, at, text, good, lowest)
  Show.Values(hint, { title = text, state = good and 'good' or 'bad' })
  local view, away, edge = hint.Parent, 24, 8
  local corner = view:GlobalToLocal(at)
  local x = corner.X + away
  hint:SetXY(x + hint.Width < view.Width and x or corner.X - away - hint.Width, math.min(corner.Y + away, (lowest or view.Height) - hint.Height - edge))
  hint.Visible = true
end

-- All pieces by their kinds, as the window shows them.
function Building.Pieces()
  local ids, pieces = {}, {}
  for id, row in pairs(tables:GetReshomestructureList().dictTable) do
    -- Some are only made out of others, but can be set up again.
    if row.Material ~= '' or Building.store[id] then table.insert(ids, id) end
  end
  table.sort(ids)
  for _, kind in ipairs(kinds) do pieces[kind] = {} end
  for _, id in ipairs(ids) do
    local row, look = tables:GetReshomestructure(id), tables:GetReshomestructure_global(id)
    local stored = Building.store[id]
    local cost, missing = Building.Cost(row.Material)
    local lock, lesson
    if not stored then lock, lesson = lockOf(row) end
    table.insert(pieces[kinds[look.Tab]], {
      id = id, prefab = look.Build, pose = poseOf(look.Build), space = row.MinSpacing, inLine = kinds[look.Tab] == 'walls',
      floor = kinds[look.Tab] == 'floors', plant = kinds[look.Tab] == 'plants',
      title = Text('goods.' .. row.Structurename), icon = 'ui://Build/' .. look.Listpicture,
      cost = stored and Text('build.stored', stored) or lock or cost, missing = not stored and missing or nil,
      state = lock and 'locked' or (stored or not missing) and 'ready' or 'missing', lesson = lesson,
    })
  end
  return pieces
end

-- Places travel in hundredths.
local function placeOf(info)
  return { x = math.floor(info.buildPos.X * 100 + 0.5), z = math.floor(info.buildPos.Z * 100 + 0.5), dir = info.rotation }
end

-- info: how the piece hangs at the pointer
function Building.SetUp(piece, info)
  local one, stored = placeOf(info), Building.store[piece.id]
  one.building_id = piece.id
  if stored then Building.store[piece.id] = stored > 1 and stored - 1 or nil end
  wish(stored and 'place' or 'build', one)
end

function Building.Move(unit, info)
  local one = placeOf(info)
  one.obj_id = unit
  wish('move', one)
end

-- What the player has yet to reach before he can open a tile of land.
local function tooEarlyFor(land)
  local needs = land.Config
  if not land.ConditionHomeLv then return Text('home.needsHome', needs.OpenHomeLevel) end
  if not land.ConditionLv then return Text('home.needsLevel', needs.OpenLevel) end
  if not land.ConditionMission then return Text('home.needsTask', Text(tables:GetResTask(needs.NeedTask).Title)) end
end

-- If the line is lost before the server has answered, it is asked again when the player is back.
local function openLand(tile)
  local wish = CS.Client_HomeMap_Unlock()
  wish.Mapidx = tile
  CS.GameApp.Instance.MsgRepeatManager:AddRepeatMsg(CS.ClientMessageID.ClientHomeMapUnlock, wish)
  Net.Send('Client_HomeMap_Unlock', { mapidx = tile })
end

Net.Hear('Server_Ready_Rsp', function() CS.GameApp.Instance.MsgRepeatManager:InvokeRepeatMsg() end)

-- Land beside the player's own, as HomeLevelupWnd offers it. tile: its number
function Building.Land(tile)
  local land = CS.HomeWorldMap.Instance:GetTile(tile)
  local cost, missing = Building.Cost(land.Config.NeedItem)
  return {
    title = Text 'home.more', does = Text 'home.open', cost = cost, missing = missing, early = tooEarlyFor(land),
    brings = Text 'home.openBrings',
    act = function() openLand(tile) end,
  }
end

function Building.TakeBack(unit)
  wish('recycle', { obj_id = unit })
end

-- The floor that lies there, so that the bare ground is seen again.
function Building.TakeUpFloor(place)
  wish('build', { building_id = bare, x = math.floor(place.X * 100), z = math.floor(place.Z * 100) })
end

-- Something that stands there gets the next one of its looks. The server knows which there are.
local dressed

function Building.ChangeLook(unit)
  dressed = unit
  Net.Send('Client_Buildskin_Req', { obj_id = unit.Data.UserObjId })
end

Net.Hear('Server_Buildskin_Rsp', function(looks)
  local names, next = {}, 1
  for place, id in ipairs(looks.skin_id) do
    names[place] = tables:GetResHomeStructureAvatar(id).Avatar
    if names[place] == dressed.Data.Build then next = place % #looks.skin_id + 1 end
  end
  if not names[next] then return Notices.Show(Text 'build.plain') end
  Net.Send('Client_Change_Buildskin_Req', { obj_id = dressed.Data.UserObjId, skin_name = names[next] })
end)

-- The next level of something that stands there, as HomeLevelupWnd offers it. structure: the number of its row
function Building.NextLevel(structure, unit)
  local level = tables:GetReshomestructurelevel(structure)
  local cost, missing = Building.Cost(level.Need)
  return {
    title = Text('goods.' .. tables:GetReshomestructure_global(level.NextStructure).Structure),
    does = Text 'home.improve', cost = cost, missing = missing, brings = Text 'home.improveBrings',
    act = function()
      local units = CS.GameApp.Instance.UnitManager
      units.Self.State:OnHeroBuilding(unit)
      units:HideHomestructureNearly(unit)
      Net.Send('Client_Upgrade_Building_Req', { obj_id = unit })
    end,
  }
end

-- What can be built from a level of the home on, and that there is more land to open then.
local function broughtBy(level)
  local names = {}
  for _, row in pairs(tables:GetReshomestructureList().dictTable) do
    if row.Homelevel == level then table.insert(names, Text('goods.' .. row.Structurename)) end
  end
  table.sort(names)
  table.insert(names, Text 'home.fartherLand')
  return Text('home.brings', table.concat(names, ', '))
end

-- The next level of the home, as HomeLevelupWnd offers it; none when there is no higher one.
function Building.NextHomeLevel()
  local row = tables:GetReshomelevel(Building.level + 1)
  if not row then return end
  local cost, missing = Building.Cost(row.NeedItem)
  local house = Text('goods.' .. row.NeedBuilding)
  return {
    title = Text('home.level', row.Level), does = Text 'home.rise', cost = cost .. house, brings = broughtBy(row.Level),
    missing = GenerateMenuModel.GetBuildingCount(row.NeedBuilding) == 0 and house or missing,
    act = function()
      if wished == row.Level then return end -- the server would take him to the one after it
      wished = row.Level
      Net.Send 'Client_Home_LvUp'
    end,
  }
end

local tooLittle <const> = 2

Net.Hear('Server_Upgrade_Building_Rsp', function(answer)
  CS.GameApp.Instance.UnitManager:ShowHomestructureNearly()
  if answer.ret == tooLittle then Notices.Show(Text 'build.lacking') end
end)

return Building
