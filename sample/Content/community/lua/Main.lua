-- The panel for the players' community. The game calls ZorvathSDKMain with the folder of the panel's files, then ZorvathSDKShow,
-- and ZorvathSDKClose when the panel closes.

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

  -- Texts only show images that were loaded before the text was set, so the notes wait for all of them.
  local pending = emojiCount
  for number = 1, emojiCount do
    Draw.LoadImage('emoji/' .. number, function(picture)
      if picture then pool:SetSprite(tostring(number), picture) end
      pending = pending - 1
      if pending == 0 then Board:ShowNotes() end
    end)
  end
end

-- The game removes the board with the manager's object.
function ZorvathSDKClose() end
