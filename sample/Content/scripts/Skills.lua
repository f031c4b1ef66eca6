-- The skills that the player has learnt, at hand in the main window. As long as one is held down, by the mouse or by its key, it
-- is aimed at what the pointer shows in the world; then it is cast. Skills(window) keeps them up to date, and gives back what ends that.

local Task = require 'Task'
local Text = require 'Text'

local game, stage = CS.GameApp.Instance, CS.Stage.Instance

local aiming <const>, cast <const>, cancelled <const> = 0, 1, 2

-- The cooldown that a skill needs after it was used.
local rest <const> = 0

-- What must be so before a skill can be used: somebody is locked.
local withLock <const> = 4

local keys <const> = { 'Digit1', 'Digit2', 'Digit3' }

return function(wnd)
  local skills, held = {}, nil
  local list = wnd:Child 'hands.skills'

  -- Over a window nobody is meant: it goes to the foe, or straight ahead.
  local function tell(skill, state)
    local player = game.GameData.Self.PlayerSelf
    local stick = CS.ClientLua_JoystickRight()
    stick.SkillID, stick.ReleaseState = skill.ID, state
    if not stage.PointerOnUI then
      local at = stage.LastInput
      stick.Direction = player:StickToward(CS.Vector2(at.X, CS.Screen.Height - at.Y), skill.DirectionRadius)
    end
    game:DispatchEvent('LevelMsg_RightStick', stick)
  end

  local function hold(skill)
    if held or not skill then return end
    if game.CdManager:GetRemainCd(skill.ID, rest) ~= 0 then
      game:DispatchEvent('CD_Btn_Click', skill)
      return
    end
    held = skill
    Task.Start(function()
      while held == skill do
        tell(skill, aiming)
        Task.Wait(0)
      end
    end)
    return function()
      if held ~= skill then return end
      held = nil
      tell(skill, cast)
    end
  end

  local function cancel()
    if not held then return end
    local skill = held
    held = nil
    tell(skill, cancelled)
  end

  -- What rests is shaded as long as that takes.
  local function count()
    for place, skill in ipairs(skills) do
      local left = game.CdManager:GetRemainCd(skill.ID, rest)
      local button = list:GetChildAt(place - 1)
      button:GetController('rest').SelectedPage = left ~= 0 and 'yes' or 'no'
      if left > 0 then
        button:GetChild('seconds').Text = tostring(math.ceil(left))
        button:GetChild('shade').FillAmount = math.min(left / math.max(skill.CD, 1), 1)
      end
    end
  end

  local function show()
    cancel()
    skills = {}
    local player = game.GameData.Self.PlayerSelf
    for _, skill in pairs(player and player.SkillContrainer or {}) do
      if skill and #skills < #keys then table.insert(skills, skill) end
    end
    wnd:Fill('hands.skills', skills, function(button, skill)
      button.Icon = 'ui://Resources/' .. skill.SkillIcon
      button.Tooltips = skill.Skillname ~= 0 and Text(skill.Skillname) or ''
      button:GetChild('key').Text = tostring(list:GetChildIndex(button) + 1)
      local release
      button.OnTouchBegin:Add(function() release = hold(skill) end)
      button.OnTouchEnd:Add(function() if release then release() end end)
    end)

    -- At home nobody casts, and there is no empty place for it.
    local ground, left = wnd:Child 'hands.ground', #skills == 0 and 210 or 0
    ground.X, ground.Width = left, wnd:Child 'hands'.Width - left
    wnd:Child 'hands.border'.Visible = left == 0
    count()
    if player then player:CheckPrecondition(true) end
  end

  local function enable(id, can)
    for place, skill in ipairs(skills) do
      if skill.ID == id then list:GetChildAt(place - 1).Enabled = can end
    end
  end

  -- The server may have refused a cast; then nothing rests.
  local function disable(id)
    enable(id, false)
    wnd:Every(1, function()
      local skill = CS.DBManager.Getinstance():GetResskill(id)
      if skill.PreCondition ~= withLock or skill.SkillTarget ~= 0 then enable(id, true) end
    end, 1)
  end

  -- Some take a while until they work. Whoever walks or falls meanwhile has to begin anew.
  local function showCast()
    local player = game.GameData.Self.PlayerSelf
    local skill, place, begun = player.CurrentSkill, player.Skin.Position, CS.Clock.GameTime
    Task.Start(function()
      local goesOn = true
      while goesOn and not wnd.window.Disposed do
        local done = (CS.Clock.GameTime - begun) / skill.Spelltime
        goesOn = done < 1 and player.Alive and not player.IsGhost and player.Skin.Position == place
        wnd:Draw { cast = { name = Text(skill.Skillname), done = goesOn and { done, 1 } } }
        Task.Wait(0)
      end
    end)
  end

  for place, key in ipairs(keys) do
    wnd:OnKey(key, function() return hold(skills[place]) end)
  end
  stage:On('onRightClick'):Add(cancel)
  for _, change in ipairs { 'LevelMsg_SkillChanged', 'Game_Language_Changed' } do wnd:Hear(change, show) end
  wnd:Hear('SetSkillButtonEnable', function(id) enable(id, true) end)
  wnd:Hear('SetSkillButtonDisable', disable)
  wnd:Hear('SetProgressBarTime', showCast)
  wnd:Every(0.1, count)
  show()
  return function() stage:On('onRightClick'):Remove(cancel) end
end
