-- Who has no role yet makes one here; who has several chooses.

local Window = require 'Window'
local LoginFlow = require 'LoginFlow'

local RoleWnd = Window.Of 'Login'

function RoleWnd:Init()
  local name = self:Child 'name'
  self:OnClick('create', function()
    if name.Text == '' then
      self:Child('message'):SetText('role.nameless')
    else
      LoginFlow.CreateRole { name = name.Text, mod_id = 2 }
    end
  end)
  self:OnClick('back', function() LoginFlow.LogOut() end)
  self:Child('roles'):On('onClickItem'):Add(function(event) LoginFlow.EnterGame(event.Data.Data) end)
end

function RoleWnd:Shown(_, message)
  self:Child('message'):SetText(message)
  local list = self:Child 'roles'
  list:RemoveChildrenToPool()
  for _, role in ipairs(LoginFlow.roles) do
    local row = list:AddItemFromPool()
    row.Text, row.Data = role.name, role.role_id
  end
end

return RoleWnd
