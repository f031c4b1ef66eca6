-- Shows invitations and requests from other players, one at a time. After two refusals in a minute, further requests by the same player
-- are refused without asking.

local LoginFlow = require 'LoginFlow'
local Net = require 'Net'
local Task = require 'Task'

local minute <const> = 60

-- The unanswered invitations, of which the first is shown; for each player the times of the last two refusals; and whether showAll is
-- running.
local unanswered, refusals, isRunning = {}, {}, false

-- The server repeats the invitations that are still open.
Net.Listen('Server_EnterGame_res', function() unanswered, refusals = {}, {} end)

local function show(invitation)
  local from, now = invitation.from, CS.UtilFunc.ServerNow
  local known = refusals[from] or {}
  if known.before and now() - known.before < minute then
    table.remove(unanswered, 1)
    return invitation.refuse()
  end
  uiMgr:OpenWindow('InvitationWnd', true, {
    text = invitation.text, yes = invitation.yes,
    answer = function(isYes)
      table.remove(unanswered, 1)
      refusals[from] = not isYes and { last = now(), before = known.last } or nil
      if isYes then invitation.act() else invitation.refuse() end
    end,
  })
end

-- The window closes with the room, and opens again in the next one.
local function showAll()
  while unanswered[1] do
    local settle = unanswered[1].settle
    if settle and settle() then
      table.remove(unanswered, 1)
      uiMgr:CloseWindow('InvitationWnd', true, true)
    elseif LoginFlow.stage == 'room' and not uiMgr:IsShowing 'InvitationWnd' then
      show(unanswered[1])
    end
    Task.Wait(0)
  end
  isRunning = false
end

-- invitation: "text", the button's text "yes", and the functions "act" and "refuse" for the answers. "from" is the id of the player who
-- asks. "id" identifies the invitation, so that it isn't shown twice when that player repeats it. Optional: the function "settle" returns
-- whether the player no longer needs to answer, for example because they are already at the place. It can send the answer for them.
return function(invitation)
  for _, known in ipairs(unanswered) do
    if known.id == invitation.id then return end
  end
  table.insert(unanswered, invitation)
  if isRunning then return end
  isRunning = true
  Task.Start(showAll)
end
