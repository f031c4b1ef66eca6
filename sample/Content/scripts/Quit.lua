-- Asks before the game quits. Other players may be in the world that runs inside it.

local Text = require 'Text'

local game, servers = CS.GameApp.Instance, CS.ServerManager.Instance

local function askToQuit()
  local guests = servers:GetGuests()
  uiMgr:OpenWindow('QuestionWnd', true, {
    text = guests == '' and Text 'menu.kept' or Text('menu.guests', guests), yes = Text 'menu.quit',
    act = function() servers:ExitApplication() end,
  })
end

-- The player has closed the game's window.
game:AddEventListener('QuitRequested', askToQuit)

return askToQuit
