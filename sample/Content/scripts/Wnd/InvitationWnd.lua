-- An invitation from another player: see Invitations.lua. It is at the edge of the screen, where nobody clicks, and uses no keys, so players
-- can continue what they are doing.

local Window = require 'Window'

local InvitationWnd = Window.Of 'MainWnd'

-- The distance from the right and upper edges of the screen, below the minimap.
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
  self.window:SetXY(CS.GRoot.Instance.Width - self.window.Width - right, top)
  self:Show { text = invitation.text, yes = invitation.yes }
  self.answer = invitation.answer
  CS.SoundManager.Instance:PlaySfx 'UI/open'
end

return InvitationWnd
