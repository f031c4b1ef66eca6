-- Players create their first character here, or choose one of several.

local Window = require 'Window'
local LoginFlow = require 'LoginFlow'
local Look = require 'Look'
local CharacterScene = require 'CharacterScene'
local Text = require 'Text'

local RoleWnd = Window.Of 'Login'

local maxNameLength <const> = 16

-- The animation of the scene on each page: by day for new characters, at night for existing ones.
local poses <const> = { new = 'idle1', roles = 'idle2' }

function RoleWnd:Init()
  self:OnEachClick('turnLeft', function() CharacterScene.Turn(1) end)
  self:OnEachClick('turnRight', function() CharacterScene.Turn(-1) end)

  self.chosen, self.choose = {}, {}
  for name, choices in pairs(Look.Choices()) do self:AddChoice(name, choices) end
  self:UseDefaultLook(self.chosen.role)

  local name = self:Child 'name.title'
  name.MaxLength = maxNameLength
  CS.WordMaskUtil.Init()
  name:On('onSubmit'):Add(function() self:Create() end)
  name.OnChanged:Add(function() self:Child('message'):SetText('') end)
  self:OnClick('create', function() self:Create() end)
  self:OnClick('another', function() self:ShowPage 'new' end)
  self:OnClick('delete', function()
    local role = self.role
    uiMgr:OpenWindow('QuestionWnd', true, {
      text = Text('role.delete_question', role.name), yes = Text 'role.delete',
      act = function() LoginFlow.DeleteRole(role.role_id) end,
    })
  end)
  self:OnClick('enter', function() LoginFlow.EnterGame(self.role.role_id) end)
  self:OnClick('back', function()
    if self.page == 'new' and #LoginFlow.roles > 0 then
      self:ShowPage 'roles'
    else
      LoginFlow.LogOut()
    end
  end)
  self:Child('roles'):On('onClickItem'):Add(function(event) self:Choose(event.Data.Data) end)
end

function RoleWnd:Disposed()
  uiMgr:CloseWindow('QuestionWnd', true) -- so that players can't delete a character from the login

  -- While this window fades out, a new one may already show the same scene.
  local open = uiMgr.open[self.name]
  if not open or open == self then CharacterScene.Close() end
end

-- Lets the player go through a list of choices, which starts over at the end.
function RoleWnd:AddChoice(name, choices)
  local index

  local function choose(to)
    index = (to - 1) % #choices + 1
    self.chosen[name] = choices[index]
    self:Child(name .. '.chosen'):SetText(choices[index].text)
  end

  local function chooseNext(step)
    choose(index + step)
    if name == 'role' then
      self:UseDefaultLook(self.chosen.role)
      CharacterScene.Transform(self:CreateCard(), self:Child 'plate.veil')
    else
      self:ShowCharacter(self:CreateCard())
    end
  end

  -- Chooses the entry with this id.
  self.choose[name] = function(id)
    for at, choice in ipairs(choices) do
      if choice.id == id then choose(at) end
    end
  end
  self:OnEachClick(name .. '.previous', function() chooseNext(-1) end)
  self:OnEachClick(name .. '.next', function() chooseNext(1) end)
  choose(1)
end

-- Each role has its own default look.
function RoleWnd:UseDefaultLook(role)
  for name, id in pairs(role.defaultLook) do self.choose[name](id) end
end

function RoleWnd:CreateCard()
  return Look.CreateCard(self:Child('name').Text, self.chosen)
end

function RoleWnd:Create()
  local create = self:Child 'create'
  local name = self:Child('name').Text
  if name == '' then
    self:Child('message'):SetText('role.nameless')
  elseif CS.WordMaskUtil.CheckHaveMaskWord(name, true) then -- including the game's own words
    self:Child('message'):SetText('role.words')
  elseif create.Enabled then
    create.Enabled = false
    LoginFlow.CreateRole(self:CreateCard())
  end
end

function RoleWnd:Shown(_, message)
  self:Child('create').Enabled = true
  local list = self:Child 'roles'
  list:RemoveChildrenToPool()
  for index, role in ipairs(LoginFlow.roles) do
    local row = list:AddItemFromPool()
    row.Text, row.Data = role.name, index
  end
  -- After a rejected name, the player stays on the page to change it.
  self:ShowPage((#LoginFlow.roles == 0 or self.page == 'new' and message ~= '') and 'new' or 'roles')
  self:Child('message'):SetText(message)
end

function RoleWnd:ShowPage(page)
  local isNewPage = self.page ~= page
  self.page = page
  self.view:GetController('page').SelectedPage = page
  self:Child('message'):SetText('')
  if page == 'new' then
    if isNewPage then self:ShowCharacter(self:CreateCard()) end
    self:Child('name.title'):RequestFocus()
  else
    self:Choose(#LoginFlow.roles)
  end
end

function RoleWnd:Choose(index)
  self.role = LoginFlow.roles[index]
  self:Child('roles').SelectedIndex = index - 1
  self:ShowCharacter(self.role)
end

-- Shows a character with this look.
function RoleWnd:ShowCharacter(card)
  if self.isSceneOpen then
    CharacterScene.SwitchTo(card, poses[self.page])
  else
    self.isSceneOpen = true
    CharacterScene.Open(self:Child 'plate.scene', card, poses[self.page])
  end
end

return RoleWnd
