-- Closes all windows of a level when the game leaves it.

local PackManager = {}

function PackManager.ForceCloseWnds()
  for name, wnd in pairs(uiMgr.open) do
    if not wnd.outlivesLevels then uiMgr:CloseWindow(name, true, false) end
  end
end

return PackManager
