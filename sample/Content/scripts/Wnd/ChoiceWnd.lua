-- A box from which the player chooses one item.

local Window = require 'Window'
local Net = require 'Net'
local Text = require 'Text'
local Items = require 'Items'

local ChoiceWnd = Window.Of 'Bag'

local tables = CS.DBManager.Getinstance()

function ChoiceWnd:Init()
  self:OnChoose('goods', function(good)
    self.choice = good
    self:Show { name = good.title, text = good.text }
  end)
  self:OnClick('take', function()
    self.taken = self.choice
    Net.Send('Client_SelfBox_Req', {
      boxitemid = self.box, itemlist = { { itemid = self.choice.id, select_count = self.choice.count } },
    })
  end)
  self:OnMessage('Server_SelfBox_Rsp', function(response)
    if response.error_code == 0 then Items.ShowReceived { [self.taken.id] = self.taken.count } end
    self:Close()
  end)
end

-- box: its id in the tables
function ChoiceWnd:Shown(box)
  if not box then return end
  self.box = box
  local goods = {}
  for id, count in tables:GetResitem_global_selfbox(box).Drop:gmatch '{(%d+),(%d+)}' do
    local kind = tables:GetResitem_template(tonumber(id))
    table.insert(goods, {
      id = kind.ID, icon = kind.Icon, count = tonumber(count), title = Text('goods.' .. kind.Name), text = Items.About(kind.Name),
    })
  end
  self:Draw(goods)
end

function ChoiceWnd:Draw(goods)
  self:Fill('goods', goods)
  self:Choose('goods', 1)
end

return ChoiceWnd
