-- Signs above NPCs: a quest, a finished quest, hunger, or something for sale. NpcSigns(window) shows them behind everything else
-- in the window.

local helper = CS.LockWndHelper.Instance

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

return function(wnd)
  local signs = {}

  local function removeSign(id)
    if not signs[id] then return end
    helper:RemoveOne(id, signs[id].object)
    signs[id].object:Dispose()
    signs[id] = nil
  end

  wnd:OnEvent('NpcPop.NPC_Pop_Update', function(pop)
    local id, image = pop.npcObjId, imageOf(pop)
    if signs[id] and signs[id].image == image then return end
    removeSign(id)
    if not image or id == 0 then return end
    local sign = CS.UIPackage.CreateObject('MainWnd', 'Sign')
    sign.Icon = image
    sign.OnClick:Add(function() CS.GameApp.Instance.InteractionManager:ClickUnit(id) end)
    sign.Pivot, sign.PivotAsAnchor = CS.Vector2(0.5, 1), true
    wnd.view:AddChildAt(sign, 0)
    signs[id] = { object = sign, image = image }
    helper:AddOne(id, sign)
  end)
  wnd:OnEvent('NpcPop.Npc_Pop_Remove', removeSign)
  CS.GameApp.Instance:DispatchEvent 'NPCPop.NPC_Pop_TaskCheck'
  CS.GameApp.Instance.NpcManager:InitNpcTaskCheckPopList()
end
