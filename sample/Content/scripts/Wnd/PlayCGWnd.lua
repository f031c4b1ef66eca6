-- Plays a film. The player can skip it.

local Window = require 'Window'
local Films = require 'Films'
local Show = require 'Show'
local Text = require 'Text'

local PlayCGWnd = Window.Of 'Talker'
PlayCGWnd.interrupts = true

local game, fairy = CS.GameApp.Instance, CS.FairyUtils.Instance

local fadeSeconds <const> = 0.8

function PlayCGWnd:Init()
  uiMgr:HideWndsExcept(self.name)
  fairy:AddPackage('Login', 'Login')
  self:OnClick('skip', function() self:End() end)
  self:OnKey('Escape', function() self:End() end)
  self:OnEvent('TaskEvent_PlayCG', function(name) self:Draw(name) end)
end

-- name: the name of a film in Films.lua
function PlayCGWnd:Draw(name)
  self.film = name
  self:Play(Films[name] or {}, 1)
end

function PlayCGWnd:Play(film, index)
  local part = film[index]
  if not part then return self:End() end
  local picture, container = CS.UIPackage.CreateObject('Login', part.scene), self:Child 'picture'
  Show.Values(picture, part.shows or {})
  picture:SetSize(container.Width, container.Height)
  picture.Pivot = CS.Vector2(0.5, 0.6)
  container:RemoveChildren(true)
  container:AddChild(picture)
  self:Show { text = Text(part.text) }
  self:Fade(1)
  CS.GTween.To(1, part.endScale, part.seconds):SetTarget(picture):OnUpdate(function(tween) picture:SetScale(tween.Value, tween.Value) end)
  self:After(part.seconds - fadeSeconds, function() self:Fade(0) end)
  self:After(part.seconds, function() self:Play(film, index + 1) end)
end

function PlayCGWnd:Fade(alpha)
  for _, name in ipairs { 'picture', 'text' } do
    local part = self:Child(name)
    CS.GTween.To(part.Alpha, alpha, fadeSeconds):SetTarget(part):OnUpdate(function(tween) part.Alpha = tween.Value end)
  end
end

function PlayCGWnd:End()
  local film = self.film
  self.film = nil
  self:Close()
  if film then game:DispatchEvent('GameMsgPlayCGEnd', film) end
end

return PlayCGWnd
