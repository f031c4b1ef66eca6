-- Asks before the game quits, because other players may be in the world that this game hosts.

local Text = require 'Text'

local game, servers = CS.GameApp.Instance, CS.ServerManager.Instance

local function quit() servers:ExitApplication() end

local function askToQuit()
  local guests = servers:GetGuests()
  uiMgr:OpenWindow('QuestionWnd', true, {
    text = guests == '' and Text 'menu.kept' or Text('menu.guests', guests), yes = Text 'menu.quit',
    act = quit,
  })
end

-- The player has closed the game's window. Closing it again quits at once.
game:AddEventListener('QuitRequested', function()
  local question = uiMgr:IsShowing 'QuestionWnd' and uiMgr.open.QuestionWnd
  if question and question.act == quit then quit() else askToQuit() end
end)

return askToQuit
