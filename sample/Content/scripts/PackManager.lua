-- Closes all windows of a level when the game leaves it.

local PackManager = {}

function PackManager.ForceCloseWnds()
  for _, windows in ipairs { uiMgr.open, uiMgr.closed } do
    for name, wnd in pairs(windows) do
      if not wnd.outlivesLevels then uiMgr:CloseWindow(name, true, false) end
    end
  end
end

return PackManager
