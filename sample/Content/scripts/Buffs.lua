-- The player's buffs with the time that is left. Buffs(window) keeps the window's part "buffs" up to date.

local FormatMinutes = require 'FormatMinutes'
local Text = require 'Text'

local data = CS.GameApp.Instance.GameData.BuffData

local harmful <const> = 2

-- Buffs in a row, and the height of a row. The parts below move down when there are more rows.
local perRow <const>, rowHeight <const> = 6, 50

local function timeOf(seconds)
  if seconds >= 60 then return FormatMinutes(seconds) end
  return seconds > 0 and ('%d s'):format(math.ceil(seconds)) or ''
end

return function(wnd)
  local shown, rows = {}, 1

  local function moveParts()
    local needed = math.max(1, (#shown + perRow - 1) // perRow)
    for _, part in ipairs { 'tracker', 'team' } do wnd:Child(part).Y = wnd:Child(part).Y + (needed - rows) * rowHeight end
    rows = needed
  end

  local function showBuffs()
    shown = {}
    for _, buff in pairs(data:GetPlayerBuffs()) do
      local config = buff.Config -- nil if the tables don't have this buff
      if config and config.BUFFicon ~= '' then
        table.insert(shown, {
          buff = buff, icon = config.BUFFicon, title = timeOf(buff.LastTime), kind = config.Gainorloss == harmful and 'bad' or 'good',
          tip = config.TextIDTitle ~= 0 and Text(config.TextIDTitle) or '',
        })
      end
    end
    data:UpdateHomeBuff()
    for _, buff in pairs(data:GetHomeBuffs()) do
      local config = buff.Config
      if config then
        table.insert(shown, {
          home = buff, icon = config.AccelerateIcon, title = timeOf(buff.CurrentTime), kind = 'good', tip = Text(config.TextidTitle),
        })
      end
    end
    wnd:Fill('buffs', shown, function(slot, entry)
      slot.Text, slot.Icon, slot.Tooltips = entry.title, 'ui://Resources/' .. entry.icon, entry.tip
      slot:GetController('kind').SelectedPage = entry.kind
    end)
    moveParts()
  end

  local list = wnd:Child 'buffs'
  wnd:Every(1, function()
    local isExpired = false
    for slot, entry in ipairs(shown) do
      if entry.home then
        entry.home.CurrentTime = entry.home.CurrentTime - 1
        isExpired = isExpired or entry.home.CurrentTime <= 0
      end
      list:GetChildAt(slot - 1).Text = timeOf(entry.home and entry.home.CurrentTime or entry.buff.LastTime)
    end
    if isExpired then showBuffs() end
  end)
  for _, change in ipairs { 'Add', 'Update', 'Remove' } do wnd:OnEvent('Lua_Buff_Player_' .. change, showBuffs) end
  wnd:OnEvent('Game_Language_Changed', showBuffs)
  wnd:OnMessage('Server_Building_Speedbuff', showBuffs)
  showBuffs()
end
