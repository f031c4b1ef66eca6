-- How characters look. A look is part of a character's card, as in Role_Base_Info.

local tables = CS.DBManager.Getinstance()

local Look = {}

-- The parts of a figure that change, as the tables number them.
local hair <const>, beard <const>, hat <const>, body <const> = 1, 5, 6, 7

-- Each with its first hair, colour and clothes.
local function roles()
  local found = {}
  for _, role in pairs(tables:GetResmainroleinfoList().dictTable) do
    local first = { hair = role.DefaultHair, color = role.DefaultColor, clothes = role.DefaultBody }
    table.insert(found, { role = role.ID, first = first, text = 'look.role_' .. role.ID })
  end
  return found
end

local function parts(place)
  local found = {}
  for _, part in pairs(tables:GetResavatarpartList():GetPart(0, 0, place)) do
    table.insert(found, { id = part.ID, part = part.ID, text = 'look.' .. part.Icon })
  end
  return found
end

local function partsOrNone(place)
  local found = parts(place)
  table.insert(found, 1, { text = 'look.none' })
  return found
end

local function hairColors()
  local found = {}
  for _, color in pairs(tables:GetResavatarcolorList().dictTable) do
    if color.Part == hair then
      local colors = {}
      for _, place in ipairs { hair, beard } do
        table.insert(colors, { part = place, R = color.Red, G = color.Green, B = color.Blue })
      end
      table.insert(found, { id = color.ID, colors = colors, text = 'look.color_' .. color.ID })
    end
  end
  return found
end

-- The choices for a new character, by name.
function Look.Choices()
  return {
    role = roles(), hair = parts(hair), color = hairColors(), beard = partsOrNone(beard), hat = partsOrNone(hat),
    clothes = parts(body),
  }
end

-- Returns the card of a character with one option from each choice.
function Look.Card(name, chosen)
  local role = chosen.role.role
  local card = { name = name, mod_id = role, sound_name = tostring(role), avatarstate = {}, avatarcolor = {} }
  for _, choice in pairs(chosen) do
    if choice.part then table.insert(card.avatarstate, { state = true, skin_id = choice.part }) end
    for _, color in ipairs(choice.colors or {}) do table.insert(card.avatarcolor, color) end
  end
  return card
end

-- Converts a card of the game to one for scripts.
function Look.CardOf(card)
  local found = { mod_id = card.ModId, avatarstate = {}, avatarcolor = {} }
  for _, worn in pairs(card.Avatarstate) do table.insert(found.avatarstate, { state = worn.State, skin_id = worn.SkinId }) end
  for _, color in pairs(card.Avatarcolor) do
    table.insert(found.avatarcolor, { part = color.Part, R = color.R, G = color.G, B = color.B })
  end
  return found
end

-- Copies the look of a card to the game's description of a figure.
function Look.Describe(info, card)
  info.ModId = card.mod_id
  info.Avatar:Clear()
  info.AvatarColor:Clear()
  for _, worn in ipairs(card.avatarstate or {}) do
    local part = tables:GetResavatarpart(worn.skin_id)
    if worn.state and part then info.Avatar[part.Part] = part.ID end
  end
  for _, color in ipairs(card.avatarcolor or {}) do
    info.AvatarColor[color.part] = CS.Color(color.R / 255, color.G / 255, color.B / 255, 1)
  end
end

function Look.Dress(figure, card)
  local info = CS.UtilFunc.AvatarInfo()
  Look.Describe(info, card)
  CS.UtilFunc.ChangeRoleAvatar(figure:Get(CS.JAnimRender), info)
end

local function shownIn(place)
  local figure = place.Wrapper and place.Wrapper.Shown
  return figure and figure.Alive and figure or nil
end

local function show(figure, place, feet, size)
  place:ShowSceneObject(figure, CS.Vector3(place.Width / 2, feet, 0), CS.Vector3(size, size, size))
  place:On('onRemovedFromStage'):Add(function() figure:DestroyNow() end) -- another figure may take its place in the same frame
end

-- Shows the figure of a card in a part of a window, and removes it with that part. feet: their distance from the part's upper
-- edge; size: the window's units for one of the figure; kind: for figures that aren't players and have no card.
function Look.Stand(place, card, feet, size, kind)
  local figure = shownIn(place)
  if not figure then
    figure = CS.SceneObject('figure')
    CS.UtilFunc.CreateJAnirender(figure, kind or 'player', kind or 'player')
    CS.UtilFunc.PlayAni(figure, 'idle_loop', true)
    show(figure, place, feet, size)
  end
  if not kind then Look.Dress(figure, card) end
end

-- The same for a unit in the world, as it looks now.
function Look.Copy(place, unit, animation, feet, size)
  local figure = shownIn(place)
  local copy = CS.UtilFunc.GetUnitAvatar(unit, figure)
  if not figure then show(copy, place, feet, size) end

  -- The figure faces the player, wherever the unit is looking.
  local shown = copy:Get(CS.JAnimRender)
  shown.PlayLoop = true
  shown:Play(animation)
  shown:UpdateFace(CS.ActorFaceEnum.FACING_DOWN)
  shown:DoUpdate()
end

-- Shows only the head, so that it fills the part.
function Look.Face(place, card, kind)
  Look.Stand(place, card, place.Width * 1.68, place.Width * 0.4, kind)
end

function Look.FaceOf(place, unit)
  Look.Copy(place, unit, 'idle_loop', place.Width * 1.68, place.Width * 0.4)
end

return Look
