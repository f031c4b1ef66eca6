-- The panel for the players' community. The game calls ZorvathSDKMain with the folder of the panel's files, then
-- ZorvathSDKShow. When the panel closes, it calls ZorvathSDKClose.

local Board = require 'Board'
local Draw = require 'Draw'

local manager = CS.SDKManager.Instance

local emojiCount <const> = 6

function ZorvathSDKMain(folder)
  Draw.folder = folder
  Board.language = manager:GetConfigs().lang
end

function ZorvathSDKShow()
  CS.LuaComponent.Add(CS.SceneObject('Board', manager.Transform), Board)

  -- The size and position of images in texts, as the tags in Notes.lua expect them.
  local pool = CS.EmojiPool.Instance
  pool.size, pool.emojOffest = 24, 0

  -- Texts can only show images that are loaded before them.
  local missing = emojiCount
  for number = 1, emojiCount do
    Draw.LoadImage('emoji/' .. number, function(picture)
      if picture then pool:SetSprite(tostring(number), picture) end
      missing = missing - 1
      if missing == 0 then Board:ShowNotes() end
    end)
  end
end

-- The game removes the board with the manager's object.
function ZorvathSDKClose() end
