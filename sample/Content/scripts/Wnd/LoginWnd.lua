-- Name and password, then the server if the player hasn't chosen one yet.

local Window = require 'Window'
local LoginFlow = require 'LoginFlow'

local servers = CS.ServerManager.Instance

local LoginWnd = Window.Of 'Login'

function LoginWnd:Init()
  local name, password = self:Child 'name', self:Child 'password'
  name.Text = servers:GetLastUserName()
  password.Text = servers:GetLastPassword()

  local function enter()
    if name.Text == '' or password.Text == '' then
      self:Say 'login.incomplete'
    else
      LoginFlow.LogIn(name.Text, password.Text)
    end
  end
  self:OnClick('enter', enter)
  password:GetChild('title'):On('onSubmit'):Add(enter)
  self:Child('servers'):On('onClickItem'):Add(function(event) LoginFlow.ChooseServer(event.Data.Data) end)
end

-- stage is one of LoginFlow.
function LoginWnd:Shown(stage, message)
  local busy = stage == 'asking' or stage == 'queue'
  self.view:GetController('page').SelectedPage = stage == 'servers' and 'servers' or 'account'
  self:Child('enter').Enabled = not busy
  if stage == 'queue' then
    self:Child('message'):SetText('login.queue', tonumber(message) or 0)
  elseif busy then
    self:Say 'login.wait'
  else
    self:Say(message)
  end
  if stage == 'servers' then self:ListServers() end
end

function LoginWnd:Say(text)
  self:Child('message'):SetText(text)
end

function LoginWnd:ListServers()
  local list = self:Child 'servers'
  list:RemoveChildrenToPool()
  for _, server in pairs(servers.ServerLst.data.servers) do
    local row = list:AddItemFromPool()
    row.Text, row.Data = server.name, server.id
  end
end

return LoginWnd
