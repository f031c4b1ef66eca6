-- A board with notes and the player's latest photo. "language" is the language of the panel.

local Draw = require 'Draw'
local notes = require 'Notes'
local words = require 'Words'

local point, addWidget, style, loadImage = Draw.Point, Draw.AddWidget, Draw.Style, Draw.LoadImage

local manager = CS.SDKManager.Instance
local photos = CS.PhotoShootManager.Instance
local colors = CS.KitColors

local video <const> = 'movie/CG_01.mp4'
local bold <const>, regular <const> = true, false

-- When the panel opens, the board slides up by this distance, in this time.
local slideDistance <const>, slideTime <const> = 14, 0.15

local Board = {}

local function getText(key) return words[Board.language][key] end

-- Adds a note to the list. Returns the label for its text, which ShowNotes fills in.
local function addNote(note, list)
  local row = CS.SceneObject('Note', list.Transform)
  row:Add(CS.Area).SizeDelta = point(0, 86)
  local paper = row:Add(CS.Panel)
  paper:Paint(colors.Paper, colors.Ink, 2, 8)
  local author = style(addWidget(CS.Label, paper, point(0, 0), point(520, 24), point(16, 6)), 16, bold, colors.Earth)
  author.Align, author.Text = CS.HorizontalAlign.Left, note.by[Board.language]
  return style(addWidget(CS.EmojText, paper, point(0, 0), point(520, 52), point(16, 30)), 18)
end

-- The frame shows the player's photo, or the video while it plays.
local function addPicture(board)
  local frame = addWidget(CS.Panel, board, point(1, 0), point(352, 212), point(-24, 172))
  local picture = addWidget(CS.Image, frame, point(0.5, 0.5), point(336, 189), point(0, 0))
  local message = style(addWidget(CS.Label, board, point(1, 0), point(352, 48), point(-24, 390)), 16)
  local share = addWidget(CS.Button, board, point(1, 0), point(352, 52), point(-24, 444))
  share.Caption = getText 'share'
  share.Object.Active = photos.Photo ~= nil
  if not photos.Photo then message.Text = getText 'noPhoto' end
  share:add_Clicked(function()
    if manager:Share(photos.tempPhotoSavePath, 'image', 'facebook') then message.Text = getText 'shared' end
  end)

  local function showPicture()
    if photos.Photo then
      picture.Texture = CS.UITexture(photos.Photo)
    else
      loadImage('pictures/easel', function(easel) picture.Texture = easel end)
    end
  end
  showPicture()
  return picture, showPicture
end

-- Plays the video in the frame. If the player clicks again, it continues on the whole screen.
local function addVideoButton(board, picture, showPicture)
  local playButton = addWidget(CS.Button, board, point(0, 1), point(560, 52), point(24, -24))
  local isPlaying

  local function setPlaying(playing)
    isPlaying = playing
    playButton.Caption = isPlaying and getText 'fullScreen' or getText 'playVideo'
  end
  setPlaying(false)

  local function stop()
    CS.OZRIVideoPlayer.Instance:VideoStop()
    showPicture()
    setPlaying(false)
  end

  playButton:add_Clicked(function()
    if isPlaying then
      stop()
      manager:PlayVideo(video)
    elseif CS.OZRIVideoAPI.InitSDK() then
      local player = CS.OZRIVideoPlayer.Instance
      player:SetPlayEventObserver { OnStop = stop }
      player:VideoPlay(picture, video)
      setPlaying(true)
    end
  end)
end

function Board:Awake(object)
  local board = object:Add(CS.Panel)
  board:Paint(colors.DarkOat, colors.Ink)
  self.area = object:Get(CS.Area)
  self.area:Place(point(0.5, 0.5), point(984, 620), point(0, slideDistance))

  local header = addWidget(CS.Image, board, point(0.5, 0), point(936, 132), point(0, 20))
  loadImage('pictures/evening', function(picture) header.Texture = picture end)
  style(addWidget(CS.Label, header, point(0.5, 0), point(400, 50), point(0, 30)), 30, bold, colors.Paper).Text = getText 'title'
  style(addWidget(CS.Label, header, point(0.5, 0), point(400, 30), point(0, 76)), 18, regular, colors.Paper).Text =
    getText('hello'):format(manager:GetUserData().name)

  local list = addWidget(CS.ScrollList, board, point(0, 0), point(560, 362), point(24, 172))
  self.labels = {}
  for index, note in ipairs(notes) do self.labels[index] = addNote(note, list) end
  addVideoButton(board, addPicture(board))

  local close = addWidget(CS.Button, board, point(1, 1), point(352, 52), point(-24, -24))
  close.Caption = getText 'close'
  close:add_Clicked(function() manager:Close() end)
end

function Board:ShowNotes()
  for index, note in ipairs(notes) do self.labels[index].text = note.text[Board.language] end
end

function Board:Update(elapsed)
  if self.area.Position.Y <= 0 then return end
  self.area.Position = point(0, math.max(0, self.area.Position.Y - slideDistance * elapsed / slideTime))
end

return Board
