-- The effects of a story over the world, such as black bars.

local Window = require 'Window'

local StoryWnd = Window.Of 'Talker'

local types = CS.StoryUIFuncTypeE

local function skip() CS.GameApp.Instance:DispatchEvent 'Story_Msg_Skip_Story' end

function StoryWnd:Init()
  self:OnClick('skip', skip)
  self:OnEvent('Stroy_Msg_UI_Function', function(what) self:Do(what.transition, what.tweenTime) end)
  self:OnEvent('Story_Msg_UI_Reset', function() self:Reset() end)
end

function StoryWnd:Gone()
  if self.hides then uiMgr:ResumeWnds(self.name) end
end

function StoryWnd:Do(what, seconds)
  -- Some stories continue while the player does something else.
  local goesOn = what ~= types.UIShow
  self:Show { skip = goesOn }
  self:OnKey('Escape', goesOn and skip or nil)
  if what == types.BlackBorderIn or what == types.BlackBorderOut then
    self:Fade({ 'above', 'below' }, what == types.BlackBorderIn, seconds)
  elseif what == types.BlackScreenIn or what == types.BlackScreenOut then
    self:Fade({ 'dark' }, what == types.BlackScreenIn, seconds)
  elseif what == types.WhiteScreenIn or what == types.WhiteScreenOut then
    self:Fade({ 'light' }, what == types.WhiteScreenIn, seconds)
  elseif what == types.UIHide then
    self.hides = true
    uiMgr:HideWndsExcept(self.name, 'TalkerWnd')
  elseif what == types.UIShow then
    self:Resume()
  end
end

function StoryWnd:Fade(names, comes, seconds)
  for _, name in ipairs(names) do
    local part = self:Child(name)
    CS.GTween.KillAll(part, false)
    CS.GTween.To(part.Alpha, comes and 1 or 0, seconds):SetTarget(part):OnUpdate(function(tween) part.Alpha = tween.Value end)
  end
end

function StoryWnd:Resume()
  if not self.hides then return end
  self.hides = false
  uiMgr:ResumeWnds(self.name)
end

-- The story has ended or was interrupted.
function StoryWnd:Reset()
  self:Show { skip = false }
  self:Fade({ 'above', 'below', 'dark', 'light' }, false, 0.3)
  self:Resume()
end

return StoryWnd
