-- Sends and receives messages as tables, whose fields have the names of the schemas:
--
--   Net.Listen('Server_Toast_Ntf', function(message) print(message.toast_id) end, window)
--   Net.Send('Client_Time_Delay', { timestamp = 5 })

local pb = require 'pb'
local bridge = CS.LuaNetWorkManager.Instance

local Net = {}

-- The name of each message, and its listeners as a list of { callback, owner }. The keys are message ids.
local names, listeners = {}, {}

-- Message ids are values of an enum, which spells Client_GM_Order as ClientGmOrder.
local function idOf(ids, name)
  local enumName = name
    :gsub('(%u)(%u+)', function(first, rest) return first .. rest:lower() end)
    :gsub('_(%w)', string.upper)
    :gsub('%d%l', string.upper)
  return ids[enumName] or error("no message '" .. name .. "' travels in this direction", 3)
end

-- Sends a message to the game server.
function Net.Send(name, fields)
  bridge:SendNetMessage(idOf(CS.ClientMessageID, name), pb.encode(name, fields or {}))
end

-- Sends a message to the lobby, which handles accounts, characters and friends.
function Net.SendLobby(name, fields)
  bridge:SendNetMessageLobby(idOf(CS.ClientMessageID, name), pb.encode(name, fields or {}))
end

-- Calls back with each message of that name. If the owner is a window, the calls end when it closes.
function Net.Listen(name, callback, owner)
  local id = idOf(CS.ServerMessageID, name)
  if not listeners[id] then
    names[id], listeners[id] = name, {}
    bridge:S2CMsgIdRegister(id)
  end
  table.insert(listeners[id], { callback = callback, owner = owner })
end

-- Called by the game with each message that has a listener.
function Net.OnAck(id, body)
  local message, err = pb.decode(names[id], body)
  if not message then error(names[id] .. ' is damaged: ' .. err) end
  local current = listeners[id]
  for i = 1, #current do
    local succeeded, problem = xpcall(current[i].callback, debug.traceback, message)
    if not succeeded then CS.Log.Error(names[id] .. ': ' .. tostring(problem)) end
  end
end

-- Called by the game when a window was closed. Creates new lists, because the old ones may be in use by a loop.
function Net.RemoveAllLuaNetMsgEvent(owner)
  for id, current in pairs(listeners) do
    local remaining = {}
    for _, listener in ipairs(current) do
      if listener.owner ~= owner then table.insert(remaining, listener) end
    end
    listeners[id] = remaining[1] and remaining
    if not remaining[1] then bridge:S2CMsgIdRemove(id) end
  end
end

return Net
