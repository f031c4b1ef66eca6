-- An invitation from another player: see Invitations.lua. It interrupts nothing and uses no keys. Until players can have seen it, their
-- clicks reach what is behind it.

local Presses = require 'Presses'
local Window = require 'Window'

local InvitationWnd = Window.Of 'MainWnd'

-- The distance from the right and upper edges of the screen. The minimap is above the window.
local right <const>, top <const> = 16, 234

function InvitationWnd:Init()
  for button, isYes in pairs { yes = true, no = false } do
    self:OnClick(button, function()
      self:Close()
      self.answer(isYes)
    end)
  end
end

function InvitationWnd:Draw(invitation)
  local window, root = self.window, CS.GRoot.Instance
  window:SetXY(root.Width - window.Width - right, top)
  window.Relations:Clear() -- windows follow the centre of the screen by default
  window:AddRelation(root, CS.RelationType.Right)
  self:Show { text = invitation.text, yes = invitation.yes }
  self.answer = invitation.answer
  window.Touchable = false
  self:After(Presses.reactionTime, function() window.Touchable = true end)
  CS.SoundManager.Instance:PlaySfx 'UI/open'
end

return InvitationWnd
