-- Where one can go down, and why not.

local Window = require 'Window'
local Show = require 'Show'

local DungeonWnd = Window.Of 'Dungeon'
DungeonWnd.modal = true

function DungeonWnd:Init()
  self:OnChoose('dungeons', function(dungeon) self:Read(dungeon) end)
  self:OnChoose('levels', function(level) self:Show { why = level.why or '' } end)
end

function DungeonWnd:Draw(dungeons)
  self:Fill('dungeons', dungeons, function(row, dungeon)
    Show.Values(row, {
      title = dungeon.name, note = dungeon.note, icon = dungeon.icon, state = dungeon.state,
      stars = dungeon.stars and Show.Stars(dungeon.stars) or {},
    })
  end)
  self:Choose('dungeons', 1)
end

function DungeonWnd:Read(dungeon)
  self:Show {
    state = dungeon.state, name = dungeon.name, text = dungeon.text or '', facts = dungeon.facts or {},
    prizes = dungeon.prizes or {}, why = dungeon.why or '',
  }
  self:Child('enter').Enabled = dungeon.state == 'open'
  self:Fill('levels', dungeon.levels or {}, function(row, level)
    row.Text = level.name
    row.Enabled = not level.closed
  end)
  if dungeon.level then self:Child('levels').SelectedIndex = dungeon.level - 1 end
end

return DungeonWnd
