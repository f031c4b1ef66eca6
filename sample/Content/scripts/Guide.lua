-- Points to something in a window for new players, and a text explains it. They can go on playing.
-- Guide.HandleEvents(window) handles the steps of tutorials and the introduction of new features, one after the other.

local Banner = require 'Banner'
local FirstTime = require 'FirstTime'
local Items = require 'Items'
local Presses = require 'Presses'
local Show = require 'Show'
local Task = require 'Task'
local Text = require 'Text'

local game, root = CS.GameApp.Instance, CS.GRoot.Instance

local Guide = {}

-- Whether an explanation is visible. And the function that closes it; nil until players can have seen it.
local isShowing, skip = false, nil

-- The space between the explained part and its frame, and between the frame and the text.
local margin <const>, gap <const> = 6, 14

-- For how many seconds an explanation stays in view.
local readingTime <const> = 8

-- The windows that players learn to open.
local windows <const> = { bag = 'BagWnd', craft = 'CraftWnd', tracker = 'TaskWnd', minimap = 'MapWnd', build = 'BuildWnd' }

-- Whether the player has already done what a part of the main window is for, and needs no explanation. At the quick keys, they learn to
-- hold a tool.
local function isKnown(part)
  if part == 'hands' then return Items.Worn()[Items.weapon].id ~= nil end
  return windows[part] ~= nil and not FirstTime(windows[part], true)
end

local function updateLayout(view, part)
  local upperLeft = part:TransformPoint(CS.Vector2(0, 0), root)
  local lowerRight = part:TransformPoint(CS.Vector2(part.Width, part.Height), root)
  local left, top, right, bottom = upperLeft.X - margin, upperLeft.Y - margin, lowerRight.X + margin, lowerRight.Y + margin
  local frame, textBox = view:GetChild 'frame', view:GetChild 'words'
  frame:SetXY(left, top)
  frame:SetSize(right - left, bottom - top)
  local x = math.min(math.max((left + right - textBox.Width) / 2, gap), root.Width - textBox.Width - gap)
  local below = math.max(bottom + gap, Banner.top)
  textBox:SetXY(x, below + textBox.Height < root.Height and below or top - gap - textBox.Height)
end

-- Points to a part of a window until the player knows it or has had time to read the text, or the part disappears. A click on the text
-- or Escape closes it earlier. Then calls done() once, unless the window is closed. Returns a function that ends the step.
function Guide.Point(wnd, name, text, done)
  local part = wnd.view:GetChild(name)
  if not part or not part.Visible or isKnown(name) then return done() end
  local view = CS.UIPackage.CreateObject('Common', 'Pointer')
  view.Name = 'Explanation'
  root:AddChild(view)
  Show.Values(view, { words = { title = text } })
  local secondsLeft, secondsVisible, textBox = readingTime, 0, view:GetChild 'words'
  local function finish() secondsLeft = 0 end
  local function close()
    finish()
    uiMgr:Interrupt()
  end
  textBox.OnClick:Add(close)
  Task.Start(function()
    while secondsLeft > 0 and part.OnStage and not isKnown(name) do
      isShowing = wnd.window.Visible and not uiMgr:TopWindow() and not Banner.IsOpen()
      view.Visible = isShowing
      secondsVisible = isShowing and secondsVisible + CS.Clock.FrameTime or 0
      textBox.Touchable = secondsVisible >= Presses.reactionTime -- before, presses are for what is behind the text
      skip = textBox.Touchable and close or nil
      updateLayout(view, part)
      Task.Wait(0)
      if isShowing then secondsLeft = secondsLeft - CS.Clock.FrameTime end
    end
    view:Dispose()
    isShowing, skip = false, nil
    if wnd.window.OnStage then done() end -- players who leave the room see the explanation again in the next one
  end)
  return finish
end

-- Whether the player can see such a text. Others wait.
function Guide.IsShowing() return isShowing end

-- Whether the player uses or reads something else, so that news and windows that open by themselves wait.
function Guide.PlayerIsBusy()
  local main = uiMgr.open.MainWnd
  return not main or not main.window.Visible or uiMgr:TopWindow() or Banner.IsOpen() or isShowing
end

-- Introduces new features one after the other. Their buttons and keys already work before their introduction.
local function introduceFeatures(wnd)
  wnd:OnEvent('System_unLock_Module_Step_Guide', function(id)
    local row = CS.DBManager.Getinstance():GetResunlockcontrol(id)
    local function done() game:DispatchEvent('System_unLock_Module_Step_Guide_End', id) end
    Guide.Point(wnd, row.Structure, Text(row.Explain), done)
  end)
end

-- Explains a place if the player is there for the first time.
function Guide.Explain(place)
  if not FirstTime(place) then return end
  uiMgr:OpenWindow 'GuideWnd'
  game:DispatchEvent('GuideShow', place)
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
