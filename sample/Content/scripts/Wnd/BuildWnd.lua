-- Building: the pieces below, the world free above.

local Window = require 'Window'
local Show = require 'Show'

local BuildWnd = Window.Of 'Build'

function BuildWnd:Init()
  uiMgr:HideWndsExcept(self.name)
  self:OnPage('kind', function(kind) self:List(kind) end)
end

function BuildWnd:Gone()
  uiMgr:ResumeWnds()
end

-- build: what the keys do, and the pieces of each kind with what they cost
function BuildWnd:Draw(build)
  self.pieces = build.pieces
  self:Fill('keys', build.keys, function(row, hint) Show.Values(row, { key = { title = hint.key }, title = hint.title }) end)
  self:Show { kind = build.kind }
  self:List(build.kind)
end

function BuildWnd:List(kind)
  self:Fill('pieces', self.pieces[kind] or {})
  if self.rows.pieces[1] then self:Choose('pieces', 1) end
end

return BuildWnd
