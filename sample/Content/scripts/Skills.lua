-- The player's skills in the main window. While its button or key is held down, a skill aims at the pointer; then it is cast.
-- Skills(window) keeps them up to date, and returns a function that must be called when the window closes.

local Task = require 'Task'
local Text = require 'Text'

local game, stage = CS.GameApp.Instance, CS.Stage.Instance

-- The values of ReleaseState: the player aims a skill, casts it, or has cancelled it.
local aim <const>, cast <const>, cancelled <const> = 0, 1, 2

-- The kind of cooldown that follows a cast.
local cooldownKind <const> = 0

-- The text "Not yet, I need to catch my breath."
local notYet <const> = 5242003

-- The conditions of skills that need a target nearby, or a locked enemy.
local needsTarget <const> = { [1] = true, [4] = true }

local keys <const> = { 'Digit1', 'Digit2', 'Digit3' }

local cancelEvents <const> = { 'onRightClick', 'onProgramLeft' }

return function(wnd)
  local skills, aimedSkill, slowCast = {}, nil, nil
  local list = wnd:Child 'hands.skills'

  -- If the pointer is on a window, the skill aims at the locked enemy or straight ahead.
  local function sendSkill(skill, state)
    local player = game.GameData.Self.PlayerSelf
    local stick = CS.ClientLua_JoystickRight()
    stick.SkillID, stick.ReleaseState = skill.ID, state
    if not stage.PointerOnUI then
      local at = stage.LastInput
      stick.Direction = player:StickToward(CS.Vector2(at.X, CS.Screen.Height - at.Y), skill.DirectionRadius)
    end
    game:DispatchEvent('LevelMsg_RightStick', stick)
  end

  local function startAiming(skill)
    if aimedSkill or not skill or game.GameData.Self.PlayerSelf.IsGhost then return end
    if game.CdManager:GetRemainCd(skill.ID, cooldownKind) ~= 0 then
      game:DispatchEvent('CD_Btn_Click', skill)
      return
    end
    aimedSkill = skill
    Task.Start(function()
      while aimedSkill == skill do
        sendSkill(skill, aim)
        Task.Wait(0)
      end
    end)
    return function()
      if aimedSkill ~= skill then return end
      aimedSkill = nil
      sendSkill(skill, cast)
    end
  end

  local function cancel()
    if not aimedSkill then return end
    local skill = aimedSkill
    aimedSkill = nil
    sendSkill(skill, cancelled)
  end

  local function learnedSkills()
    local learned, player = {}, game.GameData.Self.PlayerSelf
    for _, skill in pairs(player and player.SkillContrainer or {}) do
      if skill and #learned < #keys then table.insert(learned, skill) end
    end
    return learned
  end

  -- Shades skills during their cooldown, and disables those whose target is missing.
  local function updateButtons()
    for index, skill in ipairs(skills) do
      local left = game.CdManager:GetRemainCd(skill.ID, cooldownKind)
      local button = list:GetChildAt(index - 1)
      button.Enabled = not needsTarget[skill.PreCondition] or skill.SkillTarget ~= 0
      button:GetController('rest').SelectedPage = left ~= 0 and 'yes' or 'no'
      if left > 0 then
        button:GetChild('seconds').Text = tostring(math.ceil(left))
        button:GetChild('shade').FillAmount = math.min(left / math.max(skill.CD, 1), 1)
      end
    end
  end

  local function showSkills()
    cancel()
    skills = learnedSkills()
    wnd:Fill('hands.skills', skills, function(button, skill)
      button.Icon = 'ui://Resources/' .. skill.SkillIcon
      button.Tooltips = skill.Skillname ~= 0 and Text(skill.Skillname) or ''
      button:GetChild('key').Text = tostring(list:GetChildIndex(button) + 1)
      local release
      button.OnTouchBegin:Add(function() release = startAiming(skill) end)
      button.OnTouchEnd:Add(function() if release then release() end end)
    end)

    -- Without skills, as at home, the bar is narrower.
    local ground, leftEdge = wnd:Child 'hands.ground', #skills == 0 and 210 or 0
    ground.X, ground.Width = leftEdge, wnd:Child 'hands'.Width - leftEdge
    wnd:Child 'hands.border'.Visible = leftEdge == 0
    updateButtons()
  end

  -- When only a cooldown has changed, the buttons stay. The player may already hold one to cast the next skill.
  local function onSkillChanged()
    local learned = learnedSkills()
    for index = 1, #keys do
      if learned[index] ~= skills[index] then return showSkills() end
    end
  end

  -- Shows the progress of a slow skill. Moving, dying or changing the weapon cancels it, and another slow skill replaces it.
  local function showProgress()
    local player, isShowing = game.GameData.Self.PlayerSelf, slowCast ~= nil
    if isShowing and slowCast.skill == player.CurrentSkill then return end -- pressed once too often
    slowCast = { skill = player.CurrentSkill, position = player.Skin.Position, startTime = CS.Clock.GameTime }
    if isShowing then return end
    Task.Start(function()
      while slowCast and not wnd.window.Disposed do
        local done = (CS.Clock.GameTime - slowCast.startTime) / slowCast.skill.Spelltime
        local canCast = player.Alive and player:GetSkillFromContrainer(slowCast.skill.ID) ~= nil
          and game.CdManager:GetRemainCd(slowCast.skill.ID, cooldownKind) == 0
        if done < 1 and canCast and not player.IsGhost and player.Skin.Position == slowCast.position then
          wnd:Draw { cast = { name = Text(slowCast.skill.Skillname), done = { done, 1 } } }
          Task.Wait(0)
        else
          slowCast = nil
        end
      end
      if not wnd.window.Disposed then wnd:Show { cast = false } end
    end)
  end

  for index, key in ipairs(keys) do
    wnd:OnKey(key, function() return startAiming(skills[index]) end)
  end
  for _, event in ipairs(cancelEvents) do stage:On(event):Add(cancel) end
  wnd:OnEvent('LevelMsg_SkillChanged', onSkillChanged)
  wnd:OnEvent('Game_Language_Changed', showSkills)
  wnd:OnEvent('SetProgressBarTime', showProgress)
  wnd:OnMessage('Server_Player_Attack_Rsp', function(response)
    if response.result ~= 0 then game.GameData.Self.PlayerSelf:ShowTalk_ntf(notYet) end
  end)
  wnd:OnEvent('LevelMsg_ON_PLAYER_DIE_REBORN', cancel)
  wnd:Every(0.1, updateButtons)
  showSkills()
  return function()
    aimedSkill = nil -- the player may still hold the key when the next room appears
    for _, event in ipairs(cancelEvents) do stage:On(event):Remove(cancel) end
  end
end
