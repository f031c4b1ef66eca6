-- Opens and closes windows by name. The game also uses it, as the global uiMgr.

local Presses = require 'Presses'

local fairy = CS.FairyUtils.Instance
local platform = CS.PlatformManager.Instance

-- Each window is in one of these tables, by name.
local UIManager = {
  open = {}, -- including those that others hide
  closed = {}, -- closed, but they keep their contents
  fading = {}, -- will be disposed when they have faded out
}

-- Only this function sets Visible. A window is visible while nothing hides it.
-- by: the window that hides this one, or UIManager if the game does
local function setHidden(wnd, by, isHidden)
  wnd.hiddenBy[by] = isHidden or nil
  wnd.window.Visible = not next(wnd.hiddenBy)
end

local function resume(by)
  for _, wnd in pairs(UIManager.open) do setHidden(wnd, by, false) end
end

-- Returns the functions that the game calls for a window.
local function hooksOf(wnd)
  return {
    OnInit = function() wnd:Init() end,
    _OnHide = function() wnd:Hidden() end,
    OnCloseBtnClick = function() wnd:Close() end,
    OnDestroy = function()
      if wnd.menu then wnd.menu:Dispose() end
      for event, listener in pairs(wnd.worldListeners) do CS.Stage.Instance:On(event):Remove(listener) end
      for _, windows in ipairs { UIManager.open, UIManager.closed, UIManager.fading } do
        if windows[wnd.name] == wnd then windows[wnd.name] = nil end
      end
      resume(wnd)
      wnd:Disposed()
    end,
  }
end

local function createWindow(name)
  local class = require('Wnd.' .. name)
  fairy:AddPackage(class.package, class.package)
  local window = CS.LuaWindow()
  window.Name = name
  window.ContentPane = CS.UIPackage.CreateObject(class.package, name)
  local wnd = setmetatable({
    name = name, window = window, view = window.ContentPane, hiddenBy = {},
    rows = {}, choices = {}, keys = {}, worldListeners = {}, delayed = {}, -- see Window.lua
  }, class)
  if wnd.view:GetChild 'frame.closeButton' or wnd.view:GetChild 'closeButton' then wnd:OnKey('Escape', function() wnd:Close() end) end
  window.Modal = class.modal == true
  window.BringToFrontOnClick = not class.isBackground and not class.modal -- an invitation may have appeared above a modal window
  window:ConnectLua(hooksOf(wnd))
  return wnd
end

-- Windows that the player uses have a frame. All others open and close by themselves.
local function hasFrame(wnd) return wnd.view:GetChild 'frame' ~= nil end

local function playSound(wnd, sound)
  if hasFrame(wnd) then CS.SoundManager.Instance:PlaySfx(sound) end
end

-- Called when a window opens or closes. Windows without "interrupts" only matter if the player has caused it and can click them.
local function noteChange(wnd)
  if wnd.interrupts or Presses.IsHandling() and wnd.window.Touchable then Presses.Interrupt() end
end

-- Called when something else appears or closes, such as the next line of a conversation.
function UIManager:Interrupt() Presses.Interrupt() end

-- The other arguments are passed to the window.
function UIManager:OpenWindow(name, withAnim, ...)
  local isOpen = self.open[name] ~= nil
  local wnd = self.open[name] or self.closed[name] or createWindow(name)
  self.open[name], self.closed[name] = wnd, nil
  for by in pairs(wnd.hiddenBy) do setHidden(wnd, by, false) end
  wnd.window:ResolutionFit()
  if isOpen then
    if not wnd.isBackground then wnd.window:BringToFront() end
  else
    if wnd.modal then
      -- The background of a modal window is a still image. Without this, windows that are fading out would stay in it.
      for _, other in pairs(self.fading) do setHidden(other, wnd, true) end
    end
    wnd.window:Show()
    playSound(wnd, 'UI/open')
    if not withAnim then CS.GTween.KillAll(wnd.window, true) end
  end
  wnd.arguments = table.pack(...)
  wnd:Shown(...)
  noteChange(wnd)
  local loadingScreen = self.open.LoadingWnd
  if loadingScreen and name ~= 'LostWnd' then loadingScreen.window:BringToFront() end
  return wnd
end

-- Some texts in open windows are still in the previous language. The main window updates itself.
CS.GameApp.Instance:AddEventListener('Game_Language_Changed', function()
  for _, wnd in pairs(UIManager.open) do
    if hasFrame(wnd) then wnd:Call(wnd.Refresh, wnd) end
  end
end)

-- Without dispose, the window keeps its contents and opens faster the next time.
function UIManager:CloseWindow(name, dispose, withAnim)
  local wnd = self.open[name] or self.closed[name]
  if not wnd then return end
  local wasOpen = self.open[name]
  self.open[name], self.closed[name] = nil, not dispose and wnd or nil
  if wasOpen then noteChange(wnd) end
  if wasOpen and withAnim then playSound(wnd, 'UI/close') end
  if not dispose then
    resume(wnd)
    if withAnim then wnd.window:Hide() else wnd.window:HideImmediately() end
    return
  end
  if not withAnim then
    wnd.window:Dispose()
    return
  end
  self.fading[name] = wnd
  wnd.window.Touchable = false
  CS.GTween.To(wnd.window.Alpha, 0, 0.1):SetTarget(wnd.window)
    :OnUpdate(function(tween)
      wnd.window.Alpha = tween.Value

      -- The figure in the loading screen can't fade, because it belongs to the scene. It would cover the player.
      if name == 'LoadingWnd' then wnd.figure.Active = false end
    end)
    :OnComplete(function() wnd.window:Dispose() end)
end

-- Returns the top window that the player uses. Nil if there is only the main window.
function UIManager:TopWindow()
  local root = CS.GRoot.Instance
  for index = root.ChildCount - 1, 0, -1 do
    local wnd = self.open[root:GetChildAt(index).Name]
    if wnd and wnd.window.Visible and (wnd.modal or hasFrame(wnd)) then return wnd end
  end
end

-- Opens a window for the player. Pressed again, the key closes it, or brings it to the front if another window covers it.
function UIManager:ToggleWindow(name, key)
  local wnd = self.open[name]
  if not wnd then
    wnd = self:OpenWindow(name, true)
    wnd.toggleKey = CS.Key[key]
    wnd:OnKey(key, function() self:ToggleWindow(name, key) end)
  elseif wnd ~= self:TopWindow() then
    wnd.window:BringToFront()
  else
    wnd:Close()
  end
end

-- Calls a function of a window, if it is open.
function UIManager:ExcuteWndFunc(name, func, ...)
  local wnd = self.open[name]
  if wnd then return wnd[func](wnd, ...) end
end

-- The loading screen counts as open until it has faded out. Otherwise, a story could begin earlier, and the loading screen would still
-- be visible behind the conversation.
function UIManager:IsShowing(name)
  return self.open[name] ~= nil or name == 'LoadingWnd' and self.fading[name] ~= nil
end

-- Hides all open windows except the caller's and those in the list, until the caller's window closes or calls ResumeWnds, or until they
-- are opened again. Windows that another caller has also hidden stay hidden.
-- by: the name of the caller's window, or nil if the game calls this
function UIManager:HideWndsExcept(by, ...)
  local hider = self.open[by] or by or self
  local exceptions = { [by or ''] = true }
  for _, name in ipairs { ... } do exceptions[name] = true end
  for name, wnd in pairs(self.open) do
    if not exceptions[name] then setHidden(wnd, hider, true) end
  end
end

function UIManager:ResumeWnds(by) resume(self.open[by] or by or self) end

-- The top window with a function for the key gets it. Windows behind a modal window or the community board get no keys.
-- While the player is typing, only Escape works. In the main window, it only ends the typing.
local function handleKey(key)
  if platform.CommunityIsOpen then
    if key == CS.Key.Escape or key == CS.Key.N then platform:CloseCommunity() end
    return
  end
  local root, focus = CS.GRoot.Instance, CS.Stage.Instance.Focus
  if root.ModalWaiting then return end
  if focus and focus:IsOrExtends(CS.GButton) and (key == CS.Key.Enter or key == CS.Key.Space) then return end -- this clicks the button
  if Presses.IsTyping() then
    if key ~= CS.Key.Escape then return end
    if not UIManager:TopWindow() then
      CS.Stage.Instance.Focus = nil
      Presses.Interrupt()
      return
    end
  end
  if root.HasAnyPopup and key == CS.Key.Escape then
    root:HidePopup()
    return
  end
  for index = root.ChildCount - 1, 0, -1 do
    local wnd = UIManager.open[root:GetChildAt(index).Name]
    if wnd and wnd.window.Visible then
      if wnd.keys[key] then
        local _, release = wnd:Call(wnd.keys[key])
        return release
      end
      if wnd.window.Modal or wnd.name == 'LoadingWnd' then break end
    end
  end

  -- Players who write now, where there is no chat, don't mean the game with their letters.
  if key == CS.Key.Enter then Presses.BeginText() end
end

-- Whether a key closes a window: Escape, or the key that has opened it. The window has to be visible already. After the last window, Escape
-- opens the settings.
local function closesWindow(key)
  if Presses.IsHandling() then return false end
  if key == CS.Key.Escape then return UIManager:TopWindow() ~= nil end
  for _, wnd in pairs(UIManager.open) do
    if wnd.toggleKey == key then return true end
  end
  return false
end

function UIManager.ListenToInput() Presses.Listen(handleKey, closesWindow) end

return UIManager
