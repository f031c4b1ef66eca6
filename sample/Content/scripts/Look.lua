-- How characters look. A "card" describes a character with its name and look, as in Role_Base_Info.

local tables = CS.DBManager.Getinstance()

local Look = {}

-- The ids of the exchangeable parts of a figure.
local hairPart <const>, beardPart <const>, hatPart <const>, bodyPart <const> = 1, 5, 6, 7

-- In the table of parts, the role or sex is 0 if the part suits all of them.
local anyRole <const>, anySex <const> = 0, 0

-- Returns the figures to choose from, each with its default hair, colour and clothes.
local function roleChoices()
  local found = {}
  for _, role in pairs(tables:GetResmainroleinfoList().dictTable) do
    local defaultLook = { hair = role.DefaultHair, color = role.DefaultColor, clothes = role.DefaultBody }
    table.insert(found, { role = role.ID, defaultLook = defaultLook, text = 'look.role_' .. role.ID })
  end
  return found
end

local function partChoices(part)
  local found = {}
  for _, option in pairs(tables:GetResavatarpartList():GetPart(anyRole, anySex, part)) do
    table.insert(found, { id = option.ID, part = option.ID, text = 'look.' .. option.Icon })
  end
  return found
end

local function optionalPartChoices(part)
  local found = partChoices(part)
  table.insert(found, 1, { text = 'look.none' })
  return found
end

local function hairColorChoices()
  local found = {}
  for _, color in pairs(tables:GetResavatarcolorList().dictTable) do
    if color.Part == hairPart then
      local colors = {}
      for _, part in ipairs { hairPart, beardPart } do
        table.insert(colors, { part = part, R = color.Red, G = color.Green, B = color.Blue })
      end
      table.insert(found, { id = color.ID, colors = colors, text = 'look.color_' .. color.ID })
    end
  end
  return found
end

-- The choices for a new character, by name.
function Look.Choices()
  return {
    role = roleChoices(), hair = partChoices(hairPart), color = hairColorChoices(), beard = optionalPartChoices(beardPart),
    hat = optionalPartChoices(hatPart), clothes = partChoices(bodyPart),
  }
end

-- Returns the card of a character with one option from each choice.
function Look.CreateCard(name, chosen)
  local role = chosen.role.role
  local card = { name = name, mod_id = role, sound_name = tostring(role), avatarstate = {}, avatarcolor = {} }
  for _, choice in pairs(chosen) do
    if choice.part then table.insert(card.avatarstate, { state = true, skin_id = choice.part }) end
    for _, color in ipairs(choice.colors or {}) do table.insert(card.avatarcolor, color) end
  end
  return card
end

-- Converts a character's card from the game's format to a table for scripts.
function Look.ConvertCard(card)
  local found = { mod_id = card.ModId, avatarstate = {}, avatarcolor = {} }
  for _, worn in pairs(card.Avatarstate) do table.insert(found.avatarstate, { state = worn.State, skin_id = worn.SkinId }) end
  for _, color in pairs(card.Avatarcolor) do
    table.insert(found.avatarcolor, { part = color.Part, R = color.R, G = color.G, B = color.B })
  end
  return found
end

-- Copies the look of a card to the game's description of a figure.
function Look.CopyTo(info, card)
  info.ModId = card.mod_id
  info.Avatar:Clear()
  info.AvatarColor:Clear()
  for _, worn in ipairs(card.avatarstate or {}) do
    local option = tables:GetResavatarpart(worn.skin_id)
    if worn.state and option then info.Avatar[option.Part] = option.ID end
  end
  for _, color in ipairs(card.avatarcolor or {}) do
    info.AvatarColor[color.part] = CS.Color(color.R / 255, color.G / 255, color.B / 255, 1)
  end
end

function Look.Dress(figure, card)
  local info = CS.UtilFunc.AvatarInfo()
  Look.CopyTo(info, card)
  CS.UtilFunc.ChangeRoleAvatar(figure:Get(CS.JAnimRender), info)
end

-- Returns the figure that a part of a window already shows, if any.
local function figureIn(part)
  local figure = part.Wrapper and part.Wrapper.Shown
  return figure and figure.Alive and figure or nil
end

local function placeFigure(figure, part, feet, size)
  part:ShowSceneObject(figure, CS.Vector3(part.Width / 2, feet, 0), CS.Vector3(size, size, size))
  part:On('onRemovedFromStage'):Add(function() figure:DestroyNow() end) -- another figure may take its place in the same frame
end

-- Shows a character in a part of a window, until that part is removed. feet: the distance of the feet from the part's upper edge;
-- size: the scale; kind: the name of a figure that isn't a player and has no card
function Look.ShowFigure(part, card, feet, size, kind)
  local figure = figureIn(part)
  if not figure then
    figure = CS.SceneObject('figure')
    CS.UtilFunc.CreateJAnirender(figure, kind or 'player', kind or 'player')
    CS.UtilFunc.PlayAni(figure, 'idle_loop', true)
    placeFigure(figure, part, feet, size)
  end
  if not kind then Look.Dress(figure, card) end
end

-- Shows a copy of a unit in the world, with its current look.
function Look.ShowUnit(part, unit, animation, feet, size)
  local figure = figureIn(part)
  local copy = CS.UtilFunc.GetUnitAvatar(unit, figure)
  if not figure then placeFigure(copy, part, feet, size) end

  -- The figure faces the player, wherever the unit is looking.
  local shown = copy:Get(CS.JAnimRender)
  shown.PlayLoop = true
  shown:Play(animation)
  shown:UpdateFace(CS.ActorFaceEnum.FACING_DOWN)
  shown:DoUpdate()
end

-- Shows only the head, so that it fills the part.
function Look.ShowFace(part, card, kind)
  Look.ShowFigure(part, card, part.Width * 1.68, part.Width * 0.4, kind)
end

function Look.ShowUnitFace(part, unit)
  Look.ShowUnit(part, unit, 'idle_loop', part.Width * 1.68, part.Width * 0.4)
  figureIn(part):Get(CS.JAnimRender):AddHideSymbols 'held' -- a tool would stick out of the picture
end

return Look
