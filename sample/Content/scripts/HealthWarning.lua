-- Players who can't see the world, because they are reading the map or writing a letter, are asked to return to it when they lose
-- health. Letters and chat messages keep what they have typed.

local Text = require 'Text'

-- Seconds between two questions.
local pause <const> = 30

local function closeWindows()
  while uiMgr:TopWindow() do uiMgr:TopWindow():Close() end
end

return function(wnd)
  local player, type = CS.GameApp.Instance.GameData.Self.PlayerSelf, CS.ValueType.PropHealthCurrent
  if not player then return end
  local previous, lastQuestion = player.Data.Prop:GetPropUint(type, 0), -math.huge
  wnd:OnProperty(player.Data.UserObjId, type, function(change)
    local health, top = change.Data:GetPropUint(type, 0), uiMgr:TopWindow()
    local isLoss = health < previous
    previous = health
    if not isLoss or not top or not top.window.Modal or CS.Clock.RealTime < lastQuestion + pause then return end
    if top.name == 'QuestionWnd' then return end -- this question would replace it, which counts as a no
    lastQuestion = CS.Clock.RealTime
    uiMgr:OpenWindow('QuestionWnd', true, {
      title = Text 'danger.title', text = Text 'danger.text', yes = Text 'danger.back', act = closeWindows,
    })
  end)
end
