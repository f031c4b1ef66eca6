-- What others ask the player: whether he comes along, or takes them along. Each waits for the one before, for his own questions, so
-- that none changes under his hand, and until he isn't in the middle of a line. Who has heard a no twice in a minute gets it at
-- once until that is over.

local LoginFlow = require 'LoginFlow'
local Net = require 'Net'
local Task = require 'Task'

local minute <const>, pause <const> = 60, 0.5

-- The question that is asked just now, those that wait, and when somebody has heard the last no and the one before.
local asked, waiting, refusals, asks = nil, {}, {}, false

-- They are none for another role.
Net.Hear('Server_EnterGame_res', function() asked, waiting, refusals = nil, {}, {} end)

local ask

local function wait(question, place, isLater)
  table.insert(waiting, place, question)
  if asks then return end
  asks = true
  Task.Start(function() ask(isLater) end)
end

local function open(question)
  local from, now = question.from, CS.UtilFunc.ServerNow
  local known = refusals[from] or {}
  if known.before and now() - known.before < minute then return question.refuse() end
  asked = question
  uiMgr:OpenWindow('QuestionWnd', true, {
    title = question.title, text = question.text, yes = question.yes,
    act = function()
      asked, refusals[from] = nil, nil
      question.act()
    end,
    refuse = function()
      asked, refusals[from] = nil, { last = now(), before = known.last }
      question.refuse()
    end,
    later = function()
      asked = nil
      wait(question, 1, true)
    end,
  })
end

-- On the way to another room nobody would hear the answer. After another question there is a pause: he may have clicked twice.
function ask(wasBusy)
  while waiting[1] do
    local isBusy = LoginFlow.stage ~= 'room' or uiMgr:IsShowing 'QuestionWnd'
      or uiMgr:IsWriting() and CS.Stage.Instance.Focus.Text ~= ''
    if isBusy or wasBusy then Task.Wait(pause) else open(table.remove(waiting, 1)) end
    wasBusy = isBusy
  end
  asks = false
end

-- question: as QuestionWnd shows it, with a "refuse"; "from": who asks; "id": what for, as he may ask again before he has an answer
return function(question)
  if asked and asked.id == question.id then return end
  for _, known in ipairs(waiting) do
    if known.id == question.id then return end
  end
  wait(question, #waiting + 1)
end
