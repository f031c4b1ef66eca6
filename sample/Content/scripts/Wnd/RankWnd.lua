-- The best players.

local Window = require 'Window'
local Net = require 'Net'
local Show = require 'Show'
local Text = require 'Text'
local FormatTime = require 'FormatTime'
local pb = require 'pb'

local RankWnd = Window.Of 'Group'
RankWnd.modal = true

-- The number of players with a star.
local starCount <const> = 3

-- Returns the fields that name the current board and character in requests.
local function currentBoard()
  local board = CS.DBManager.Getinstance():GetResrank_area(1)
  return { template_id = board.TemplateId, instance_id = board.InstanceId, role_id = CS.FriendsManager.GetInstance().CurrentUserID }
end

local function rowOf(item)
  local player = pb.decode('SuccessRankMsg', item.props)
  return {
    place = item.rank_index, name = player.player_name, points = player.success_point,
    seen = FormatTime(player.success_time * 1000),
  }
end

function RankWnd:Init()
  -- Adds the player to the board, or removes them.
  self:OnClick('shown', function()
    local isShown = self:Child('shown').Selected
    Net.SendLobby(isShown and 'Client_Update_Role_RankInfo_Req' or 'Client_Delete_Role_RankInfo_Req', currentBoard())
    self:Shown()
  end)
  self:OnMessage('Server_Query_All_RankInfo_Rsp', function(response)
    local people = {}
    for _, item in ipairs(response.rank_items) do table.insert(people, rowOf(item)) end
    self:Draw { people = people, me = response.me and response.me.rank_index }
  end)
end

function RankWnd:Shown()
  Net.SendLobby('Client_Query_All_RankInfo_Req', currentBoard())
end

-- board.people: the rows; board.me: the player's own rank, or nil if they aren't on the board
function RankWnd:Draw(board)
  self:Show { nobody = #board.people == 0 }
  self:Child('shown').Selected = board.me ~= nil
  self:Fill('people', board.people, function(row, person)
    Show.Values(row, {
      title = ('%d.  %s'):format(person.place, person.name), icon = person.place <= starCount and 'ui://Common/mark-star' or '',
      rank = Text('rank.points', person.points), level = '', seen = person.seen, state = 'there',
    })
  end)
  self:Child('people').SelectedIndex = (board.me or 0) - 1
end

return RankWnd
