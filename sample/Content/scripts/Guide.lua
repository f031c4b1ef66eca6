-- Points to something in a window for new players: everything else gets darker, and a text explains it.
-- Guide.HandleEvents(window) handles the steps of tutorials and the introduction of new features, one after the other.

local FirstTime = require 'FirstTime'
local Items = require 'Items'
local Show = require 'Show'
local Task = require 'Task'
local Text = require 'Text'

local game, root, stage = CS.GameApp.Instance, CS.GRoot.Instance, CS.Stage.Instance

-- bottom: the lower edge of the text if it is in the upper half of the screen, otherwise 0. Banners and notes stay below it.
local Guide = { bottom = 0 }

-- Ends the current step; nil while none is visible.
local skip

-- The space between the explained part and its frame, and between the frame and the text.
local margin <const>, gap <const> = 6, 14

-- In seconds.
local readingTime <const> = 1

-- The windows that players learn to open.
local windows <const> = { bag = 'BagWnd', craft = 'CraftWnd', tracker = 'TaskWnd', minimap = 'MapWnd', build = 'BuildWnd' }

-- Whether the player has already done what a part of the main window is for, and needs no explanation. At the quick keys, they learn to
-- hold a tool.
local function isKnown(part)
  if part == 'hands' then return Items.Worn()[Items.weapon].id ~= nil end
  return windows[part] ~= nil and not FirstTime(windows[part], true)
end

local function updateLayout(view, part)
  view:SetSize(root.Width, root.Height)
  local upperLeft = part:TransformPoint(CS.Vector2(0, 0), view)
  local lowerRight = part:TransformPoint(CS.Vector2(part.Width, part.Height), view)
  local left, top, right, bottom = upperLeft.X - margin, upperLeft.Y - margin, lowerRight.X + margin, lowerRight.Y + margin
  local function setBounds(name, x, y, width, height)
    local side = view:GetChild(name)
    side:SetXY(x, y)
    side:SetSize(width, height)
  end
  setBounds('above', 0, 0, view.Width, top)
  setBounds('below', 0, bottom, view.Width, view.Height - bottom)
  setBounds('left', 0, top, left, bottom - top)
  setBounds('right', right, top, view.Width - right, bottom - top)
  setBounds('frame', left, top, right - left, bottom - top)
  local textBox = view:GetChild 'words'
  local x = math.min(math.max((left + right - textBox.Width) / 2, gap), view.Width - textBox.Width - gap)
  textBox:SetXY(x, bottom + gap + textBox.Height < view.Height and bottom + gap or top - gap - textBox.Height)
end

-- Points to a part of a window until the player knows it or has continued, or the part disappears. Then calls done() once, unless the
-- window is closed. Returns a function that ends the step earlier.
function Guide.Point(wnd, name, text, done)
  local part = wnd.view:GetChild(name)
  if not part or not part.Visible or isKnown(name) then return done() end
  local view = CS.UIPackage.CreateObject('Common', 'Pointer')
  view.Name = 'Pointer' -- while an object with this name exists, keys don't turn the camera
  root:AddChild(view)
  Show.Values(view, { words = { title = text } })
  view.Visible = false
  local isOver, shownAt = false, 0
  local function finish() isOver = true end

  -- Clicks reach what the player sees behind the explanation. Like keys, they end the step, but not before the player can have read it.
  local function continue()
    if view.Visible and CS.Clock.RealTime > shownAt + readingTime then finish() end
  end
  stage:On('onTouchBegin'):Add(continue)

  -- Keys that the window handles also end the step. Keys for walking don't, because players can read while they walk.
  local function handleKey()
    if view.Visible and wnd.usedKeyInFrame == CS.Clock.Frame then continue() end
  end
  stage:On('onKeyDown'):Add(handleKey)
  Task.Start(function()
    while not isOver and part.OnStage and not isKnown(name) do
      local isVisible = wnd.window.Visible and not uiMgr:TopWindow()
      if isVisible and not view.Visible then shownAt = CS.Clock.RealTime end
      view.Visible = isVisible
      skip = isVisible and continue or nil
      updateLayout(view, part)
      local textBox = view:GetChild 'words'
      Guide.bottom = view.Visible and textBox.Y < view.Height / 2 and textBox.Y + textBox.Height or 0
      Task.Wait(0)
    end
    stage:On('onTouchBegin'):Remove(continue)
    stage:On('onKeyDown'):Remove(handleKey)
    view:Dispose()
    Guide.bottom, skip = 0, nil
    if wnd.window.OnStage then done() end -- players who leave the room see the explanation again in the next one
  end)
  return finish
end

-- Introduces new features one after the other. Their buttons and keys already work before their introduction.
local function introduceFeatures(wnd)
  wnd:OnEvent('System_unLock_Module_Step_Guide', function(id)
    local row = CS.DBManager.Getinstance():GetResunlockcontrol(id)
    local function done() game:DispatchEvent('System_unLock_Module_Step_Guide_End', id) end
    Guide.Point(wnd, row.Structure, Text(row.Explain), done)
  end)
end

function Guide.HandleEvents(wnd)
  wnd:Every(0.2, function()
    for _, window in pairs(windows) do
      if uiMgr:IsShowing(window) then FirstTime(window) end
    end
  end)
  introduceFeatures(wnd)
  local menu = wnd.keys[CS.Key.Escape]
  wnd:OnKey('Escape', function() (skip or menu)() end)
  local finish
  wnd:OnEvent('BGuide_Msg_Destory_GuideNode', function()
    if finish then finish() end
  end)
  wnd:OnEvent('BGuide_Msg_UI_DoStepAction', function(step)
    local function done() game:DispatchEvent('BGuide_Msg_CompeleteStepAction', step.Id) end
    finish = Guide.Point(wnd, step.GuideCom, Text(step.GuideText), done)
  end)
end

return Guide
