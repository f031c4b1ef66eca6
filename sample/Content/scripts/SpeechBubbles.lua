-- Speech bubbles. SpeechBubbles(window) shows them behind everything else in the window. Conversations with the player have their own
-- window.

local helper = CS.LockWndHelper.Instance

-- Seconds to notice a bubble, and to read a letter.
local least <const>, letter <const> = 2.5, 0.06

return function(wnd)
  local bubbles = {}

  local function forget(id, bubble)
    if bubbles[id] ~= bubble or not bubble then return end
    bubbles[id] = nil
    helper:RemoveOne(id, bubble)
    bubble:Dispose()
  end

  local function say(id, text, seconds)
    forget(id, bubbles[id])
    local bubble = CS.UIPackage.CreateObject('MainWnd', 'Speech')
    bubble.Text = text
    bubble.Touchable = false
    bubble.Pivot, bubble.PivotAsAnchor = CS.Vector2(0.5, 1), true
    wnd.view:AddChildAt(bubble, wnd.view:GetChildIndex(wnd:Child 'portrait')) -- above the signs
    bubbles[id] = bubble
    helper:AddOne(id, bubble)
    wnd:Every(seconds, function() forget(id, bubble) end, 1)
  end

  local function speak(said) say(said.ObjId, said.ChatContent, least + utf8.len(said.ChatContent) * letter) end
  wnd:OnEvent('MainWnd.AddTalkByString', speak)
  wnd:OnEvent('LevelMsg_OnTopMessage', speak)
  wnd:OnEvent('MainWnd.AddOneTalkWithPare', function(said)
    if not uiMgr:IsShowing 'TalkerWnd' then say(said.objid, said.chat, said.duration) end
  end)
  wnd:OnEvent('FUIMsg_NPC_Talking_State_Change', function(talk)
    -- Fading in, the window would let the speaker's legs show through.
    if talk.talking then uiMgr:OpenWindow('TalkerWnd', false) end
  end)
end
