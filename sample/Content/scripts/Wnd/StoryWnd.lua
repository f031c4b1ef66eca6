-- The effects of a story over the world, such as black bars.

local Window = require 'Window'

local StoryWnd = Window.Of 'Talker'

local types = CS.StoryUIFuncTypeE

local function skip() CS.GameApp.Instance:DispatchEvent 'Story_Msg_Skip_Story' end

function StoryWnd:Init()
  self:OnClick('skip', skip)
  self:OnEvent('Stroy_Msg_UI_Function', function(effect) self:PlayEffect(effect.transition, effect.tweenTime) end)
  self:OnEvent('Story_Msg_UI_Reset', function() self:Reset() end)
end

function StoryWnd:LetSkip(canSkip)
  if self:Child 'skip'.Visible ~= canSkip then uiMgr:Interrupt() end
  self:Show { skip = canSkip }
  self:OnKey('Escape', canSkip and skip or nil)
end

function StoryWnd:PlayEffect(effect, seconds)
  -- After UIShow, the player can do something else while the story continues, so Escape must not skip the story.
  self:LetSkip(effect ~= types.UIShow)
  if effect == types.BlackBorderIn or effect == types.BlackBorderOut then
    self:Fade({ 'above', 'below' }, effect == types.BlackBorderIn, seconds)
  elseif effect == types.BlackScreenIn or effect == types.BlackScreenOut then
    self:Fade({ 'dark' }, effect == types.BlackScreenIn, seconds)
  elseif effect == types.WhiteScreenIn or effect == types.WhiteScreenOut then
    self:Fade({ 'light' }, effect == types.WhiteScreenIn, seconds)
  elseif effect == types.UIHide then
    uiMgr:HideWndsExcept(self.name, 'TalkerWnd')
  elseif effect == types.UIShow then
    uiMgr:ResumeWnds(self.name)
  end
end

function StoryWnd:Fade(names, appears, seconds)
  for _, name in ipairs(names) do
    local part = self:Child(name)
    CS.GTween.KillAll(part, false)
    CS.GTween.To(part.Alpha, appears and 1 or 0, seconds):SetTarget(part):OnUpdate(function(tween) part.Alpha = tween.Value end)
  end
end

-- The story has ended or was interrupted.
function StoryWnd:Reset()
  self:LetSkip(false)
  self:Fade({ 'above', 'below', 'dark', 'light' }, false, 0.3)
  uiMgr:ResumeWnds(self.name)
end

return StoryWnd
