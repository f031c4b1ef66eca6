-- Short messages on the screen, from the game and from the servers.

local Net, Text = require 'Net', require 'Text'

local Notices = {}

function Notices.Show(text)
  CS.GameApp.Instance:DispatchEvent('GameMsg_ShowToast', text)
end

-- The game reports when the player comes near a place that the server has named.
CS.GameApp.Instance:AddEventListener('LevelMsg_EnterTriggerDynamic', function(event)
  if event.Data then Notices.Show(Text 'dungeon.near') end
end)

Net.Listen('Server_Error_String_Ntf', function(notice) Notices.Show(notice.error) end)
Net.Listen('Server_Error_Id_String', function(notice) Notices.Show(Text(notice.error_code)) end)

Net.Listen('Server_Toast_Ntf', function(notice)
  local values = {}
  for index, value in ipairs(notice.para) do values[index] = value.value end
  Notices.Show(Text(notice.toast_id, table.unpack(values)))
end)

Net.Listen('Server_CleanUp_Instance_Notify', function() Notices.Show(Text 'dungeon.back') end)

-- Only errors that players can understand have a text of their own. For all others, the message contains the code, which helps when
-- players ask for support.
Net.Listen('Server_Error_Ntf', function(notice)
  local key = 'error.' .. notice.error_code
  local text = Text(key)
  Notices.Show(text == key and Text('error.other', notice.error_code) or text)
end)

return Notices
