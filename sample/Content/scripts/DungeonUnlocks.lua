-- Announces dungeons that have opened, and collects the reward for finishing one for the first time. DungeonUnlocks(window) does so in
-- all rooms.

local Net = require 'Net'
local News = require 'News'
local Text = require 'Text'

local game, queue = CS.GameApp.Instance, CS.EventManager.Instance

-- The open dungeons that were announced to the player. The server saves this list and sends it before the window exists.
local announced = {}

Net.Listen('Server_InstanceUnlockTipmsg_Ntf', function(news) announced = news.info end)

local function announceDungeons()
  local known, isNew, list = {}, false, {}
  for _, tip in ipairs(announced) do known[tip.instance_id] = true end
  for _, kind in pairs(game.GameData.DugeonInfo.DugeonTypesLst) do
    for _, dungeon in pairs(kind.DugeonsLst) do
      local id = dungeon.StaticData.ID
      local opens = not known[id] and not dungeon.IsLocked
      if opens then News({ title = Text(dungeon.Name), note = Text 'dungeon.isOpen' }, 'unLock') end
      isNew = isNew or opens
      if known[id] or opens then table.insert(list, { id = id, instance_id = id, instance_level = 1 }) end
    end
  end
  announced = list
  if isNew then Net.Send('Client_Save_InstanceUnlockTipmsg_Req', { info = announced }) end
end

local function update()
  local progress = game.GameData.DugeonInfo.ServerDungeonInfo
  for _, dungeon in pairs(progress and progress.InstanceInfo or {}) do
    if dungeon.RewardCount > 0 then Net.Send('Client_Instance_Team_Get_Prize', { instid = dungeon.InstanceId }) end
  end
  announceDungeons()
end

return function(wnd)
  wnd:After(3, update) -- the first message about the player's progress has arrived before the window existed
  wnd:OnMessage('Server_Instance_Team_Instance_Info_Ntf', update)
  wnd:OnEvent('TaskWnd.OnTaskRefreshed', announceDungeons) -- quests open dungeons too
  wnd:OnMessage('Server_Instance_Team_Get_Prize', function(prize)
    for _, entry in ipairs(prize.FirstLoot) do
      local item = CS.DBManager.Getinstance():GetResitem_template(entry.id)
      local name = Text('goods.' .. item.Name)
      if entry.num > 1 then name = entry.num .. ' × ' .. name end
      queue:DispatchQueueEvent('EventNodeFirstGetItem', entry.id, item.Name, item.Icon, name)
    end
    Net.Send('Client_Get_Prize_Complete', { instid = prize.instid })
  end)
end
