-- The players in this room, with their level.

local Window = require 'Window'
local Net = require 'Net'

local PeopleWnd = Window.Of 'People'

local secondsBetweenRequests <const> = 2

local function requestPlayers() Net.Send('Client_Room_Playerlist_Req') end

-- Updates the list while it is open.
function PeopleWnd:Init()
  self:OnMessage('Server_Room_Playerlist_Rsp', function(room) self:Draw(room) end)
  self:Every(secondsBetweenRequests, requestPlayers)
end

function PeopleWnd:Shown() requestPlayers() end

-- room: the server's response
function PeopleWnd:Draw(room)
  local people = {}
  for index, person in ipairs(room.playerlist) do people[index] = { title = person.name, level = person.level } end
  self:Fill('people', people)
end

return PeopleWnd
