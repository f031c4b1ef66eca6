-- Moves a window to the edge of the screen, below the minimap. Nobody clicks there, so players can go on with what they are doing.

-- The distance from the right and upper edges of the screen.
local right <const>, top <const> = 16, 234

return function(window) window:SetXY(CS.GRoot.Instance.Width - window.Width - right, top) end
