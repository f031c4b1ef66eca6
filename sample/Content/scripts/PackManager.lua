-- Ends all windows at once, as the game does when a level ends.

local PackManager = {}

function PackManager.ForceCloseWnds()
  for name in pairs(uiMgr.open) do
    uiMgr:CloseWindow(name, true, false)
  end
end

return PackManager
