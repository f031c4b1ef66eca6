-- Who has no role yet makes one here, with a look of its own; who has several chooses.

local Window = require 'Window'
local LoginFlow = require 'LoginFlow'
local Look = require 'Look'

local RoleWnd = Window.Of 'Login'

-- The sides from which a figure can be seen, in the order of a turn to the left.
local sides <const> = {
  CS.ActorFaceEnum.FACING_DOWN, CS.ActorFaceEnum.FACING_LEFT, CS.ActorFaceEnum.FACING_UP, CS.ActorFaceEnum.FACING_RIGHT,
}

function RoleWnd:Init()
  self.figure, self.side = Look.Stand(self:Child 'figure', 240, 44), 0
  self:OnClick('turnLeft', function() self:Turn(1) end)
  self:OnClick('turnRight', function() self:Turn(-1) end)

  self.chosen = {}
  for name, choices in pairs(Look.Choices()) do self:Offer(name, choices) end

  self:OnClick('create', function() self:Create() end)
  self:OnClick('another', function() self:Open 'new' end)
  self:OnClick('enter', function() LoginFlow.EnterGame(self.role.role_id) end)
  self:OnClick('back', function()
    if self.page == 'new' and #LoginFlow.roles > 0 then
      self:Open 'roles'
    else
      LoginFlow.LogOut()
    end
  end)
  self:Child('roles'):On('onClickItem'):Add(function(event) self:Choose(event.Data.Data) end)
end

function RoleWnd:Gone()
  self.figure:Destroy()
end

-- Lets the player go through things to choose from, round and round.
function RoleWnd:Offer(name, choices)
  local place = 1
  local function go(step)
    place = (place - 1 + step) % #choices + 1
    self.chosen[name] = choices[place]
    self:Child(name .. '.chosen'):SetText(choices[place].text)
    if step ~= 0 then self:ShowChosen() end
  end
  self:OnClick(name .. '.previous', function() go(-1) end)
  self:OnClick(name .. '.next', function() go(1) end)
  go(0)
end

function RoleWnd:ShowChosen()
  Look.Dress(self.figure, Look.Card('', self.chosen))
end

function RoleWnd:Turn(step)
  self.side = (self.side + step) % #sides
  self.figure:Get(CS.JAnimRender):UpdateFace(sides[self.side + 1])
end

function RoleWnd:Create()
  local name = self:Child('name').Text
  if name == '' then
    self:Child('message'):SetText('role.nameless')
  else
    LoginFlow.CreateRole(Look.Card(name, self.chosen))
  end
end

function RoleWnd:Shown(_, message)
  local list = self:Child 'roles'
  list:RemoveChildrenToPool()
  for place, role in ipairs(LoginFlow.roles) do
    local row = list:AddItemFromPool()
    row.Text, row.Data = role.name, place
  end
  -- A name that was refused can be mended.
  self:Open((#LoginFlow.roles == 0 or self.page == 'new' and message ~= '') and 'new' or 'roles')
  self:Child('message'):SetText(message)
end

function RoleWnd:Open(page)
  self.page = page
  self.view:GetController('page').SelectedPage = page
  self:Child('message'):SetText('')
  if page == 'new' then
    self:ShowChosen()
  else
    self:Choose(#LoginFlow.roles)
  end
end

function RoleWnd:Choose(place)
  self.role = LoginFlow.roles[place]
  self:Child('roles').SelectedIndex = place - 1
  Look.Dress(self.figure, self.role)
end

return RoleWnd
