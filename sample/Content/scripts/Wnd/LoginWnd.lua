-- Name and password, then the server if the player hasn't chosen one yet, and the line in front of a full one.

local Window = require 'Window'
local Language = require 'Language'
local LoginFlow = require 'LoginFlow'

local servers = CS.ServerManager.Instance

local LoginWnd = Window.Of 'Login'

-- The pages for stages of LoginFlow; all others show the account.
local pages <const> = { servers = 'servers', queue = 'queue' }

function LoginWnd:Init()
  Language.Offer(self:Child 'language')

  local name, password = self:Child 'name.title', self:Child 'password.title'
  name.Text = servers:GetLastUserName()
  password.Text = servers:GetLastPassword()

  local function enter()
    if LoginFlow.stage ~= 'login' then return end
    if name.Text == '' or password.Text == '' then
      self:Say 'login.incomplete'
      self:FocusMissing()
    else
      LoginFlow.LogIn(name.Text, password.Text)
    end
  end
  self:OnClick('enter', enter)
  name:On('onSubmit'):Add(enter)
  password:On('onSubmit'):Add(enter)
  self:OnClick('back', function() LoginFlow.LogOut() end)
  self:Child('servers'):On('onClickItem'):Add(function(event) LoginFlow.ChooseServer(event.Data.Data) end)
end

-- stage is one of LoginFlow.
function LoginWnd:Shown(stage, message)
  self.view:GetController('page').SelectedPage = pages[stage] or 'account'
  self:Child('enter').Enabled = stage == 'login'
  self:Say(stage == 'asking' and 'login.wait' or stage == 'login' and message or '')
  if stage == 'login' then
    self:FocusMissing()
  elseif stage == 'servers' then
    self:ListServers()
  elseif stage == 'queue' then
    self:Child('place'):SetText(message == '' and 'login.wait' or 'login.queue', tonumber(message))
  end
end

-- Where the player has to write next.
function LoginWnd:FocusMissing()
  local name = self:Child 'name.title'
  local field = name.Text == '' and name or self:Child 'password.title'
  field:RequestFocus()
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
