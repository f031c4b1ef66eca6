-- Over the heads of people: whether they have something for the player to do, or hear with pleasure that it is done. Signs(window)
-- shows it behind all else in the window.

local helper = CS.LockWndHelper.Instance

local states = CS.NPCPop.TaskStateE
local pictures <const> = { [states.Acceptable] = 'mark-tasks', [states.Complete] = 'mark-done', [states.Pending] = 'mark-talk' }

return function(wnd)
  local signs = {}

  local function forget(id)
    if not signs[id] then return end
    helper:RemoveOne(id, signs[id].object)
    signs[id].object:Dispose()
    signs[id] = nil
  end

  wnd:Hear('NpcPop.NPC_Pop_Update', function(pop)
    local id, picture = pop.npcObjId, pictures[pop.taskState]
    if signs[id] and signs[id].picture == picture then return end
    forget(id)
    if not picture or id == 0 then return end
    local sign = CS.UIPackage.CreateObject('MainWnd', 'Sign')
    sign.Icon = 'ui://Common/' .. picture
    sign.Touchable = false
    sign.Pivot, sign.PivotAsAnchor = CS.Vector2(0.5, 1), true
    wnd.view:AddChildAt(sign, 0)
    signs[id] = { object = sign, picture = picture }
    helper:AddOne(id, sign)
  end)
  wnd:Hear('NpcPop.Npc_Pop_Remove', forget)
  CS.GameApp.Instance:DispatchEvent 'NPCPop.NPC_Pop_TaskCheck'
  CS.GameApp.Instance.NpcManager:InitNpcTaskCheckPopList()
end
