-- The visitors to the player's home and what they took, latest first.

local Window = require 'Window'
local Net = require 'Net'
local Show = require 'Show'
local Text = require 'Text'
local Items = require 'Items'
local FormatTime = require 'FormatTime'

local VisitorsWnd = Window.Of 'Homeland'
VisitorsWnd.modal = true

function VisitorsWnd:Init()
  self:OnMessage('Server_Get_Visitor_List', function(log)
    local visits = {}
    for _, entry in ipairs(log.visitors) do
      local took = entry.paras[1]
      table.insert(visits, 1, {
        name = entry.name, time = FormatTime(entry.time * 1000),
        about = took and Text('home.helped', Items.Name(took.para)) or Text 'home.lookedIn',
      })
    end
    self:Draw(visits)
  end)
end

function VisitorsWnd:Shown(example)
  if example then self:Draw(example) else Net.Send 'Client_Get_HomeLog_Req' end
end

-- visits: each with name, time and a text
function VisitorsWnd:Draw(visits)
  self:Show { nobody = #visits == 0 }
  self:Fill('visits', visits, function(row, visit)
    Show.Values(row, { title = visit.name, time = visit.time, about = visit.about })
  end)
end

return VisitorsWnd
