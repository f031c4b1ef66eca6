-- Asks the player about invitations and requests from other players. Each waits until the previous one is answered, no other
-- question is open and the player isn't typing. After two refusals in a minute, further requests by the same player are refused
-- without asking.

local LoginFlow = require 'LoginFlow'
local Net = require 'Net'
local Task = require 'Task'

local minute <const>, retryInterval <const> = 60, 0.5

-- The open question, those that wait, for each player the times of the last two refusals, and whether askNext is running.
local openInvitation, waiting, refusals, isAsking = nil, {}, {}, false

Net.Listen('Server_EnterGame_res', function() openInvitation, waiting, refusals = nil, {}, {} end)

local askNext

local function enqueue(question, position)
  table.insert(waiting, position, question)
  if isAsking then return end
  isAsking = true
  Task.Start(askNext)
end

local function openQuestion(question)
  local from, now = question.from, CS.UtilFunc.ServerNow
  local known = refusals[from] or {}
  if known.before and now() - known.before < minute then return question.refuse() end
  openInvitation = question
  uiMgr:OpenWindow('QuestionWnd', true, {
    title = question.title, text = question.text, yes = question.yes,
    act = function()
      openInvitation, refusals[from] = nil, nil
      question.act()
    end,
    refuse = function()
      openInvitation, refusals[from] = nil, { last = now(), before = known.last }
      question.refuse()
    end,
    -- Called when something else closes the window, such as another question.
    askAgain = function()
      openInvitation = nil
      enqueue(question, 1)
    end,
  })
end

-- During a loading screen, nobody would receive the answer.
function askNext()
  Task.Wait(0) -- the window of the last question may still be closing
  while waiting[1] do
    local isBusy = LoginFlow.stage ~= 'room' or uiMgr:IsShowing 'QuestionWnd'
      or uiMgr:IsTyping() and CS.Stage.Instance.Focus.Text ~= ''
    if isBusy then Task.Wait(retryInterval) else openQuestion(table.remove(waiting, 1)) end
  end
  isAsking = false
end

-- question: the values for QuestionWnd, including "refuse". "from" is the id of the player who asks. "id" identifies the question,
-- so that it isn't asked twice when that player repeats it.
return function(question)
  if openInvitation and openInvitation.id == question.id then return end
  for _, known in ipairs(waiting) do
    if known.id == question.id then return end
  end
  enqueue(question, #waiting + 1)
end
