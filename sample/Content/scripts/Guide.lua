-- Shows newcomers where something is: all else gets darker, and a few words say what it is for. Guide.Listen(window) does what
-- lessons and new features ask for in that window, one after the other as the game lets them.

local Show = require 'Show'
local Task = require 'Task'
local Text = require 'Text'

local game, root, stage = CS.GameApp.Instance, CS.GRoot.Instance, CS.Stage.Instance

-- bottom: how far words in the upper half reach down; skip: ends what is being shown
local Guide = { bottom = 0 }

-- Around what it points to, and from there to the words.
local margin <const>, gap <const> = 6, 14

-- Seconds until somebody has noticed it. What he does before was meant for something else.
local glance <const> = 0.8

local function place(view, part)
  local a = part:TransformPoint(CS.Vector2(0, 0), view)
  local b = part:TransformPoint(CS.Vector2(part.Width, part.Height), view)
  local left, top, right, bottom = a.X - margin, a.Y - margin, b.X + margin, b.Y + margin
  local function put(name, x, y, width, height)
    local side = view:GetChild(name)
    side:SetXY(x, y)
    side:SetSize(width, height)
  end
  put('above', 0, 0, view.Width, top)
  put('below', 0, bottom, view.Width, view.Height - bottom)
  put('left', 0, top, left, bottom - top)
  put('right', right, top, view.Width - right, bottom - top)
  put('frame', left, top, right - left, bottom - top)
  local words = view:GetChild 'words'
  local x = math.min(math.max((left + right - words.Width) / 2, gap), view.Width - words.Width - gap)
  words:SetXY(x, bottom + gap + words.Height < view.Height and bottom + gap or top - gap - words.Height)
end

-- part: of that window, and pointed to only while the window can be seen; opens: the window to which it leads, if any. Calls back
-- once, when the player has used the part or has seen enough. Gives a function that ends it, too.
function Guide.Point(wnd, part, text, opens, done)
  local view = CS.UIPackage.CreateObject('Common', 'Pointer')
  view.Name = 'Pointer' -- while it is there, no key turns the view
  root:AddChild(view)
  view:SetSize(root.Width, root.Height)
  Show.Values(view, { words = { title = text } })
  local over, since = false, nil
  local function finish() over = true end
  local function goOn()
    if since and CS.Clock.GameTime - since > glance then finish() end
  end
  for _, side in ipairs { 'above', 'below', 'left', 'right' } do view:GetChild(side).OnClick:Add(goOn) end
  part.OnClick:Add(finish)

  -- The part may have a key, and whoever presses any other has seen enough, too. Walking leaves time to read, and what somebody
  -- writes are no keys.
  local function press(event)
    if wnd.keys[event.InputEvent.Key] then goOn() end
  end
  stage:On('onKeyDown'):Add(press)
  Task.Start(function()
    while not over and part.OnStage and not (opens and uiMgr:IsShowing(opens)) do
      view.Visible = wnd.window.Visible and not uiMgr:Uppermost()
      since = view.Visible and not uiMgr:IsWriting() and (since or CS.Clock.GameTime) or nil
      Guide.skip = view.Visible and goOn or nil
      place(view, part)
      local words = view:GetChild 'words'
      Guide.bottom = view.Visible and words.Y < view.Height / 2 and words.Y + words.Height or 0
      Task.Wait(0)
    end
    if not part.Disposed then part.OnClick:Remove(finish) end
    stage:On('onKeyDown'):Remove(press)
    view:Dispose()
    Guide.bottom, Guide.skip = 0, nil
    done()
  end)
  return finish
end

-- Features are introduced one by one. Their buttons are there before, as their keys are.
local function features(wnd)
  wnd:Hear('System_unLock_Module_Step_Guide', function(id)
    local row = CS.DBManager.Getinstance():GetResunlockcontrol(id)
    local function done() game:DispatchEvent('System_unLock_Module_Step_Guide_End', id) end
    local button = wnd.view:GetChild(row.Structure)
    if button then Guide.Point(wnd, button, Text(row.Explain), row.OpenWindow, done) else done() end
  end)
end

function Guide.Listen(wnd)
  features(wnd)
  local menu = wnd.keys[CS.Key.Escape]
  wnd:OnKey('Escape', function() (Guide.skip or menu)() end)
  local finish
  wnd:Hear('BGuide_Msg_Destory_GuideNode', function()
    if finish then finish() end
  end)
  wnd:Hear('BGuide_Msg_UI_DoStepAction', function(step)
    local function done() game:DispatchEvent('BGuide_Msg_CompeleteStepAction', step.Id) end
    local part = wnd.view:GetChild(step.GuideCom)
    if part and part.Visible then finish = Guide.Point(wnd, part, Text(step.GuideText), nil, done) else done() end
  end)
end

return Guide
