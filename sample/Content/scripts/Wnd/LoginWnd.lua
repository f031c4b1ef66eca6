-- The login and the form for a new account, then the list of servers if the player hasn't chosen one, and the queue of a full
-- server.

local Window = require 'Window'
local Language = require 'Language'
local LoginFlow = require 'LoginFlow'
local Show = require 'Show'

local servers, platform = CS.ServerManager.Instance, CS.PlatformManager.Instance

local LoginWnd = Window.Of 'Login'

-- The value of platform.platform if the game runs without a platform. Guests can't log in then, because the platform creates their
-- accounts.
local noPlatform <const> = 0

-- The text for a wrong name or password.
local wrongPassword <const> = '10400001'

-- The pages for stages of LoginFlow. All other stages show the login.
local pages <const> = { servers = 'servers', queue = 'queue' }

function LoginWnd:Init()
  Language.FillComboBox(self:Child 'language', LoginFlow.UseLanguage)

  self:Child('name.title').Text = servers:GetLastUserName()
  self:FillPassword()
  self:OnEvent('SavedPasswordFound', function() self:FillPassword() end)

  self:Child('guest').Visible = platform.platform ~= noPlatform

  -- If nobody has logged in on this computer, the player probably needs a new account.
  self.account = servers:GetLastUserName() == '' and 'new' or 'account'

  for _, field in ipairs { 'name', 'password', 'again' } do
    self:Child(field .. '.title'):On('onSubmit'):Add(function() self:Submit() end)
  end
  self:OnClick('enter', function() self:Submit() end)
  self:OnClick('signUp', function() self:Submit() end)
  self:OnClick('newcomer', function() self:ShowForm 'new' end)
  self:OnClick('regular', function() self:ShowForm 'account' end)
  self:OnEvent('KELB_NOTICEDATA_BACK', function() self:ShowNotice() end)
  self:ShowNotice()

  self:OnClick('guest', function() LoginFlow.LogInWith 'Guest' end)
  self:OnClick('back', function() LoginFlow.LogOut() end)
  self:OnChoose('servers', function(server) LoginFlow.ChooseServer(server.id) end)
end

-- Fills in the saved password, unless the player is already typing another name or password.
function LoginWnd:FillPassword()
  local password = self:Child 'password.title'
  if password.Text == '' and self:Child('name.title').Text == servers:GetLastUserName() then password.Text = servers:GetLastPassword() end
end

-- stage: a stage of LoginFlow
function LoginWnd:Shown(stage, message)
  self.view:GetController('page').SelectedPage = pages[stage] or self.account
  for _, button in ipairs { 'enter', 'signUp', 'newcomer', 'regular', 'guest' } do self:Child(button).Enabled = stage == 'login' end
  self:ShowMessage(stage == 'connecting' and 'login.wait' or stage == 'login' and message or '')
  if stage == 'login' then
    -- Otherwise, players who type their password again would add it to the wrong one.
    if message == wrongPassword then self:Child('password.title').Text = '' end
    self:FocusMissing()
    if message ~= '' then uiMgr:Interrupt() end -- the player may have been in the world until now
  elseif stage == 'servers' then
    self:ListServers()
  elseif stage == 'queue' then
    self:Child('place'):SetText(message == '' and 'login.wait' or 'login.queue', tonumber(message))
  end
end

-- Shows the first general notice of the platform.
function LoginWnd:ShowNotice()
  local board = self:Child 'notice'
  board.Visible = false
  for _, notice in pairs(platform:LoadNoticeData(CS.NoticeType.commonNotice)) do
    for _, text in pairs(notice.contentInfos) do
      board.Visible = true
      Show.Values(board, { title = text.title, content = text.content })
      return
    end
  end
end

-- Shows the login or the form for a new account. For a new account, the name of the last player is removed.
function LoginWnd:ShowForm(page)
  self.account = page
  local name, last = self:Child 'name.title', servers:GetLastUserName()
  if page == 'new' and name.Text == last then
    name.Text = ''
  elseif page == 'account' and name.Text == '' then
    name.Text = last
  end
  self:Shown('login', '')
end

function LoginWnd:Submit()
  if LoginFlow.stage ~= 'login' then return end
  local name, password = self:Child('name').Text:match '^%s*(.-)%s*$', self:Child('password').Text -- nobody notices spaces around a name
  if self:FocusMissing() then
    self:ShowMessage(name ~= '' and password ~= '' and 'login.repeat' or 'login.incomplete')
  elseif self.account == 'account' then
    LoginFlow.LogIn(name, password)
  elseif self:Child('again').Text == password then
    LoginFlow.SignUp(name, password)
  else
    for _, field in ipairs { 'password', 'again' } do self:Child(field .. '.title').Text = '' end
    self:FocusMissing()
    self:ShowMessage 'login.differ'
  end
end

-- Moves the focus to the next field to fill in. Returns whether a field is empty.
function LoginWnd:FocusMissing()
  if self:FocusEmpty { 'name.title', 'password.title', self.account == 'new' and 'again.title' or nil } then return true end

  -- After a lost connection, the window shows a message, and the player may still be typing in the chat. This must not change a correct
  -- password.
  local isSavedAccount = self:Child('name').Text == servers:GetLastUserName() and self:Child('password').Text == servers:GetLastPassword()
  self:Child(isSavedAccount and self:Child('message').Text ~= '' and 'enter' or 'password.title'):RequestFocus()
  return false
end

function LoginWnd:ShowMessage(text)
  self:Child('message'):SetText(text)
end

function LoginWnd:ListServers()
  local found = {}
  for _, server in pairs(servers.ServerLst.data.servers) do table.insert(found, { title = server.name, id = server.id }) end
  self:Fill('servers', found, function(row, server) row.Text = server.title end)
  if found[1] then self:Child('servers'):GetChildAt(0):RequestFocus() end -- otherwise, the arrow keys and Enter would do nothing
end

return LoginWnd
