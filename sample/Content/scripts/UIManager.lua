-- Opens and closes windows by their names. The game's own features use it too, as the global uiMgr.

local Window = require 'Window'

local fairy = CS.FairyUtils.Instance
local platform = CS.PlatformManager.Instance

local UIManager = {
  open = {}, -- name to window, shown or not
  hidden = {}, -- for the name of each that is hidden, by whom
  fading = {}, -- name to window, of those that are closed, but still seen
}

-- What the game calls for a window; see also Window.lua.
local function hooksOf(wnd)
  return {
    OnInit = function() wnd:Init() end,
    _OnHide = function() wnd:Hidden() end,
    OnCloseBtnClick = function() wnd:Close() end,
    OnDestroy = function()
      if wnd.menu then wnd.menu:Dispose() end
      for event, listener in pairs(wnd.world) do CS.Stage.Instance:On(event):Remove(listener) end
      wnd:Gone()
      if UIManager.open[wnd.name] == wnd then UIManager.open[wnd.name] = nil end
      if UIManager.fading[wnd.name] == wnd then UIManager.fading[wnd.name] = nil end
    end,
  }
end

-- What closes a window; many have none.
local function crossOf(view)
  return view:GetChild 'frame.closeButton' or view:GetChild 'closeButton'
end

local function make(name)
  local class = require('Wnd.' .. name)
  fairy:AddPackage(class.package, class.package)
  local window = CS.LuaWindow()
  window.Name = name
  window.ContentPane = CS.UIPackage.CreateObject(class.package, name)
  local wnd = setmetatable({
    name = name, window = window, view = window.ContentPane, rows = {}, choices = {}, keys = {}, world = {}, -- as Window.lua needs them
  }, class)
  if crossOf(wnd.view) then wnd:OnKey('Escape', function() wnd:Close() end) end
  window.Modal = class.modal == true
  window.BringToFrontOnClick = not class.ground
  window:ConnectLua(hooksOf(wnd))
  return wnd
end

-- Windows in which the player does something are heard; all others come and go by themselves.
local function hear(wnd, sound)
  if wnd.view:GetChild 'frame' then CS.SoundManager.Instance:PlaySfx(sound) end
end

-- Whatever else is given goes to the window.
function UIManager:OpenWindow(name, withAnim, ...)
  local wnd = self.open[name] or make(name)
  self.open[name] = wnd
  wnd.window:ResolutionFit()
  if wnd.window.IsShowing then
    if not wnd.ground then wnd.window:BringToFront() end
  else
    if wnd.modal then
      -- What lies behind is a picture, in which whatever just closes would stay.
      for _, other in pairs(self.fading) do other.window.Visible = false end
    end
    wnd.window:Show()
    hear(wnd, 'UI/open')
    if not withAnim then CS.GTween.KillAll(wnd.window, true) end
  end
  wnd.given = table.pack(...)
  wnd:Shown(...)
  local cover = self.open.LoadingWnd
  if cover and name ~= 'LostWnd' then cover.window:BringToFront() end
  return wnd
end

-- Texts that a window has put together itself are still in the language from before. The main screen follows by itself.
CS.GameApp.Instance:AddEventListener('Game_Language_Changed', function()
  for _, wnd in pairs(UIManager.open) do
    if wnd.window.IsShowing and wnd.view:GetChild 'frame' then wnd:Call(wnd.Shown, wnd, table.unpack(wnd.given, 1, wnd.given.n)) end
  end
end)

-- Without dispose it keeps what is in it, and opens faster the next time.
function UIManager:CloseWindow(name, dispose, withAnim)
  local wnd = self.open[name]
  if not wnd then return end
  self.hidden[name] = nil
  if withAnim and wnd.window.IsShowing then hear(wnd, 'UI/close') end
  if not dispose then
    if withAnim then wnd.window:Hide() else wnd.window:HideImmediately() end
    return
  end
  self.open[name] = nil
  if not withAnim then
    wnd.window:Dispose()
    return
  end
  self.fading[name] = wnd
  wnd.window.Touchable = false
  CS.GTween.To(wnd.window.Alpha, 0, 0.1):SetTarget(wnd.window)
    :OnUpdate(function(tween)
      wnd.window.Alpha = tween.Value

      -- It belongs to the scene and wouldn't fade, but stand over the player.
      if name == 'LoadingWnd' then wnd.figure.Active = false end
    end)
    :OnComplete(function() wnd.window:Dispose() end)
end

-- The uppermost window in which the player does something, while the world waits behind it.
function UIManager:Uppermost()
  local root = CS.GRoot.Instance
  for place = root.ChildCount - 1, 0, -1 do
    local wnd = self.open[root:GetChildAt(place).Name]
    if wnd and wnd.window.Visible and wnd.view:GetChild 'frame' then return wnd end
  end
end

-- Calls a function of a window that is open.
function UIManager:ExcuteWndFunc(name, func, ...)
  local wnd = self.open[name]
  if wnd then return wnd[func](wnd, ...) end
end

-- The curtain counts as long as anything of it is seen: a story that begins meanwhile would keep its picture behind what is said.
function UIManager:IsShowing(name)
  local wnd = self.open[name] or name == 'LoadingWnd' and self.fading[name] or nil
  return wnd ~= nil and wnd.window.IsShowing
end

-- Hides all windows but the one that wants it so and those named after it, until that one calls ResumeWnds. What others hide, too,
-- waits for them. The game itself has no name.
function UIManager:HideWndsExcept(by, ...)
  by = by or ''
  local kept = { [by] = true }
  for _, name in ipairs { ... } do kept[name] = true end
  for name, wnd in pairs(self.open) do
    if not kept[name] and (wnd.window.Visible or self.hidden[name]) then
      wnd.window.Visible = false
      self.hidden[name] = self.hidden[name] or {}
      self.hidden[name][by] = true
    end
  end
end

function UIManager:ResumeWnds(by)
  for name, hiders in pairs(self.hidden) do
    hiders[by or ''] = nil
    if not next(hiders) then
      self.hidden[name] = nil
      if self.open[name] then self.open[name].window.Visible = true end
    end
  end
end

-- Whether the player writes somewhere: his letters are no keys then.
function UIManager:IsWriting()
  local focus = CS.Stage.Instance.Focus
  return focus ~= nil and focus:IsOrExtends(CS.GTextInput)
end

-- The uppermost window that wants a key gets it, but none behind a modal one or the community's board. While somebody writes,
-- only Escape is a key; on the main screen it ends that and nothing else. The key that opened a window closes it, too.
local function press(key)
  if platform.CommunityIsOpen then
    if key == CS.Key.Escape then platform:CloseCommunity() end
    return
  end
  local root = CS.GRoot.Instance
  if root.ModalWaiting then return end
  if UIManager:IsWriting() then
    if key ~= CS.Key.Escape then return end
    if not UIManager:Uppermost() then
      CS.Stage.Instance.Focus = nil
      return
    end
  end
  if root.HasAnyPopup and key == CS.Key.Escape then
    root:HidePopup()
    return
  end
  local top = UIManager:Uppermost()
  if top and top.opener == key and not top.keys[key] then
    -- Who presses it again before he has seen the window doesn't want to close it.
    if CS.Clock.Frame > top.openedIn + 1 then top:Close() end
    return
  end
  for place = root.ChildCount - 1, 0, -1 do
    local wnd = UIManager.open[root:GetChildAt(place).Name]
    if wnd and wnd.window.Visible then
      if wnd.keys[key] then
        local _, release = wnd:Call(wnd.keys[key])
        local opened = UIManager:Uppermost()
        if opened and opened ~= top then opened.opener, opened.openedIn = key, CS.Clock.Frame end
        return release
      end
      if wnd.window.Modal or wnd.name == 'LoadingWnd' then return end
    end
  end
end

-- A key that is held says again and again that it went down. What its window does when it goes up waits here.
local held = {}

function UIManager.HearKeys()
  local stage = CS.Stage.Instance
  stage:On('onKeyDown'):Add(function(event)
    local key = event.InputEvent.Key
    if held[key] then return end
    held[key] = true
    held[key] = press(key) or true
  end)
  stage:On('onKeyUp'):Add(function(event)
    local release = held[event.InputEvent.Key]
    held[event.InputEvent.Key] = nil
    if type(release) == 'function' then release() end
  end)
end

return UIManager
