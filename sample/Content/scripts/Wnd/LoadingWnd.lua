-- Shown while the world is loaded, with something worth knowing.

local Window = require 'Window'

local LoadingWnd = Window.Of 'Login'
LoadingWnd.outlivesLevels = true

local function nextHint(hints)
  local all = {}
  for _, row in pairs(hints) do table.insert(all, row) end
  return all[math.random(#all)]
end

function LoadingWnd:Init()
  local hints = CS.DBManager.Getinstance():GetResDBList('ResloadingtextList')
  local function show()
    self:Child('hint'):SetText(nextHint(hints).Text)
  end
  show()
  self:Every(5, show)
end

return LoadingWnd
