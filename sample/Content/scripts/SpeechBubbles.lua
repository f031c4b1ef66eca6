-- Speech bubbles. SpeechBubbles(window) shows them in front of everything else in the window, but clicks go through them. Conversations
-- with the player have their own window.

local NamePlates = require 'NamePlates'

local helper = CS.LockWndHelper.Instance

-- How long a bubble is visible: a minimum, and more for each character of the text.
local minSeconds <const>, secondsPerCharacter <const> = 2.5, 0.06

return function(wnd)
  local bubbles = {}

  local function removeBubble(id, bubble)
    if bubbles[id] ~= bubble or not bubble then return end
    bubbles[id] = nil
    helper:RemoveOne(id, bubble)
    bubble:Dispose()
  end

  local function showBubble(id, text, seconds)
    removeBubble(id, bubbles[id])
    local bubble = CS.UIPackage.CreateObject('MainWnd', 'Speech')
    bubble.Text = text
    bubble.Touchable = false
    wnd.view:AddChild(bubble)
    bubbles[id] = bubble
    NamePlates.AddAbove(id, bubble)
    wnd:After(seconds, function() removeBubble(id, bubble) end)
  end

  local function showMessage(message)
    local text = message.ChatContent
    showBubble(message.ObjId, text, minSeconds + utf8.len(text) * secondsPerCharacter)
  end
  wnd:OnEvent('MainWnd.AddTalkByString', showMessage)
  wnd:OnEvent('LevelMsg_OnTopMessage', showMessage)
  wnd:OnEvent('MainWnd.AddOneTalkWithPare', function(message)
    if not uiMgr:IsShowing 'TalkerWnd' then showBubble(message.objid, message.chat, message.duration) end
  end)
  wnd:OnEvent('FUIMsg_NPC_Talking_State_Change', function(state)
    -- Opens without an animation. Otherwise, the speaker's legs would show through the window while it fades in.
    if state.talking then uiMgr:OpenWindow('TalkerWnd', false) end
  end)
end
