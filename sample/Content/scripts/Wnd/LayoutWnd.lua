-- The layouts of the player's home. One is in use. The player can switch to another layout, or overwrite it with the current one.

local Window = require 'Window'
local Net = require 'Net'
local Notices = require 'Notices'
local Show = require 'Show'
local Text = require 'Text'

local LayoutWnd = Window.Of 'Homeland'
LayoutWnd.modal = true

-- The server's reasons to reject a request.
local refusals <const> = { 'layout.refused', 'guild.words', 'layout.full' }

function LayoutWnd:Init()
  local name = self:Child 'name.title'
  name.MaxLength, name.PromptText = 20, Text 'home.name'
  local function sendWithName(message, values)
    if not name.Text:find '%S' then return Notices.Show(Text 'home.unnamed') end
    Net.Send(message, values)
  end
  self:OnClick('create', function() sendWithName('Client_Create_New_Layout_Req', { name = name.Text }) end)
  self:OnClick('rename', function() sendWithName('Client_Rename_Layout_Req', { layout_id = self.current, new_name = name.Text }) end)
  self:OnChoose('layouts', function(layout, index)
    local list = self:Child 'layouts'
    list.SelectedIndex = self.currentIndex
    if layout.id == self.current then return end
    self:Menu(list:GetChildAt(index - 1), {
      {
        title = Text 'layout.use',
        act = function() Net.Send('Client_Change_Home_Layout_Req', { layout_id = layout.id }) end,
      },
      {
        title = Text 'layout.copy',
        act = function()
          uiMgr:OpenWindow('QuestionWnd', true, {
            text = Text('layout.copying', layout.title), yes = Text 'layout.replace',
            act = function() Net.Send('Client_Home_Layout_Overlay_Req', { id1 = self.current, id2 = layout.id }) end,
          })
        end,
      },
    })
  end)
  self:OnMessage('Server_Home_Layout_Info', function(info) self:Draw(info) end)
  self:OnMessage('Server_AllHomebuildingId_Rsp', function(response)
    if not self.rows.layouts then return end -- they haven't arrived yet
    self.rows.layouts[self.currentIndex + 1].count = Text('layout.pieces', #response.allHomebuilding)
    self:ShowLayouts(self.rows.layouts)
  end)
  for _, answer in ipairs { 'Server_Create_New_Layout_Rsp', 'Server_Rename_Layout_Rsp', 'Server_Home_Layout_Overlay_Rsp' } do
    self:OnMessage(answer, function(result)
      if result.error_code ~= 0 then Notices.Show(Text(refusals[result.error_code])) end
    end)
  end
end

-- info: as in Server_Home_Layout_Info
function LayoutWnd:Draw(info)
  self.current = info.curr_layout_id
  local rows = {}
  for index, layout in ipairs(info.home_layout) do
    -- The name of the first layout is a number until the player changes it.
    local title = layout.name:match '^%d+$' and Text('layout.first', layout.name) or layout.name
    rows[index] = { id = layout.layout_id, title = title, count = Text('layout.pieces', #layout.buildings) }
    if layout.layout_id == self.current then self.currentIndex = index - 1 end
  end
  self:ShowLayouts(rows)
  Net.Send 'Client_Get_AllHomebuildingId_Req' -- the player may have built something since the server sent the layouts
end

function LayoutWnd:ShowLayouts(rows)
  self:Fill('layouts', rows, function(row, layout) Show.Values(row, { title = layout.title, count = layout.count }) end)
  self:Child('layouts').SelectedIndex = self.currentIndex
end

return LayoutWnd
