-- The panel for the players' community. The game calls ZorvathSDKMain with the folder of the panel's files, then
-- ZorvathSDKShow. It calls ZorvathSDKClose before it closes this environment. Objects below the manager's object are removed
-- with it.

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

  -- The widgets fill the space that the notes leave.
  local pool = CS.EmojiPool.Instance
  pool.size, pool.emojOffest = 24, 0

  -- Texts can only show images that are loaded before them.
  local missing = emojiCount
  for number = 1, emojiCount do
    Draw.Load('emoji/' .. number, function(picture)
      if picture then pool:SetSprite(tostring(number), picture) end
      missing = missing - 1
      if missing == 0 then Board:Write() end
    end)
  end
end

function ZorvathSDKClose() end
