-- An invitation from another player: see Invitations.lua. It interrupts nothing and uses no keys.

local AtEdge = require 'AtEdge'
local Window = require 'Window'

local InvitationWnd = Window.Of 'MainWnd'

function InvitationWnd:Init()
  for button, isYes in pairs { yes = true, no = false } do
    self:OnClick(button, function()
      self:Close()
      self.answer(isYes)
    end)
  end
end

function InvitationWnd:Draw(invitation)
  AtEdge(self.window)
  self:Show { text = invitation.text, yes = invitation.yes }
  self.answer = invitation.answer
  CS.SoundManager.Instance:PlaySfx 'UI/open'
end

return InvitationWnd
