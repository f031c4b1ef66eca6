-- Signs above NPCs: a quest, a finished quest, hunger, or something for sale. NpcSigns(window) shows them behind everything else
-- in the window.

local NamePlates = require 'NamePlates'

local helper, units = CS.LockWndHelper.Instance, CS.GameApp.Instance.UnitManager

local states = CS.NPCPop.TaskStateE
local images <const> = {
  [states.Acceptable] = 'ui://Common/mark-tasks', [states.Complete] = 'ui://Common/mark-ready', [states.Pending] = 'ui://Common/mark-talk',
}

local function imageOf(pop)
  if pop.isActivity and pop.taskState == states.Acceptable then return 'ui://Common/mark-star' end
  if pop.showHunger and pop.taskState ~= states.Complete then return 'ui://Common/mark-hunger' end
  if images[pop.taskState] then return images[pop.taskState] end
  if pop.withShop or pop.withPopularShop then return 'ui://Resources/' .. (pop.shopIcon ~= '' and pop.shopIcon or 'coin') end
end

-- The favour that an NPC asks for has a sign of its own. Nil for most NPCs.
local function favourOf(id)
  local unit = units:GetUnitByObjId(id)
  local favour = unit and unit.Alive and unit.Component:GetComponent(CS.NpcGracesTaskCheck)
  return favour and favour.NpcState
end

return function(wnd)
  local signs = {}

  -- The latest signs for everything except favours, by the id of the NPC.
  local otherPops = {}

  local function removeSign(id)
    if not signs[id] then return end
    helper:RemoveOne(id, signs[id].object)
    signs[id].object:Dispose()
    signs[id] = nil
  end

  wnd:OnEvent('NpcPop.NPC_Pop_Update', function(pop)
    local id = pop.npcObjId
    if id == 0 then return end
    local favour = favourOf(id)
    if pop ~= favour then otherPops[id] = pop end
    local other = otherPops[id]
    local image = imageOf(other and (not favour or favour.taskState <= other.taskState) and other or favour)
    if signs[id] and signs[id].image == image then return end
    removeSign(id)
    if not image then return end
    local sign = CS.UIPackage.CreateObject('MainWnd', 'Sign')
    sign.Icon = image
    sign.OnClick:Add(function() CS.GameApp.Instance.InteractionManager:ClickUnit(id) end)
    wnd.view:AddChildAt(sign, 0)
    signs[id] = { object = sign, image = image }
    NamePlates.AddAbove(id, sign)
  end)
  wnd:OnEvent('NpcPop.Npc_Pop_Remove', function(id)
    otherPops[id] = nil
    removeSign(id)
  end)
  CS.GameApp.Instance:DispatchEvent 'NPCPop.NPC_Pop_TaskCheck'
  CS.GameApp.Instance.NpcManager:InitNpcTaskCheckPopList()
end
