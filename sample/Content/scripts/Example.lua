-- Opens a window with example data, to look at it without servers: dotnet run --project sample/Play -- scene window BagWnd
-- The data lies beside the window's script, as Wnd/BagWndExample.lua.

return function(name)
  require('LoginFlow').onStage = nil -- the game begins with the way in
  for other in pairs(uiMgr.open) do uiMgr:CloseWindow(other, true, false) end

  local wnd = uiMgr:OpenWindow(name, false)
  local found, example = pcall(require, 'Wnd.' .. name .. 'Example')
  if found then
    wnd:Draw(example)
  elseif not example:find 'not found' then
    error(example)
  end
end
