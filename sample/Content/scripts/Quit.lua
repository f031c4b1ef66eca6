-- Asks before the game quits, because other players may be in the world that this game hosts.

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
