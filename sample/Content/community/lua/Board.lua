-- A board with notes and the player's latest photo. "language" is the language of the panel.

local Draw = require 'Draw'
local notes = require 'Notes'
local words = require 'Words'

local point, put, styled, load = Draw.Point, Draw.Put, Draw.Style, Draw.Load

local manager = CS.SDKManager.Instance
local photos = CS.PhotoShootManager.Instance
local colors = CS.KitColors

local film <const> = 'movie/CG_01.mp4'

-- The board slides up into its place.
local rise <const>, seconds <const> = 14, 0.15

local Board = {}

local function say(what) return words[Board.language][what] end

-- Returns the label for the text of the note.
local function pin(note, list)
  local row = CS.SceneObject('Note', list.Transform)
  row:Add(CS.Area).SizeDelta = point(0, 86)
  local paper = row:Add(CS.Panel)
  paper:Paint(colors.Paper, colors.Ink, 2, 8)
  local by = styled(put(CS.Label, paper, point(0, 0), point(520, 24), point(16, 6)), 16, true, colors.Earth)
  by.Align, by.Text = CS.HorizontalAlign.Left, note.by[Board.language]
  return styled(put(CS.EmojText, paper, point(0, 0), point(520, 52), point(16, 30)), 18)
end

-- The frame shows the player's photo, or the video while it plays.
local function hangPicture(board)
  local frame = put(CS.Panel, board, point(1, 0), point(352, 212), point(-24, 172))
  local picture = put(CS.Image, frame, point(0.5, 0.5), point(336, 189), point(0, 0))
  local said = styled(put(CS.Label, board, point(1, 0), point(352, 48), point(-24, 390)), 16)
  local share = put(CS.Button, board, point(1, 0), point(352, 52), point(-24, 444))
  share.Caption = say 'share'
  share.Object.Active = photos.Photo ~= nil
  if not photos.Photo then said.Text = say 'none' end
  share:add_Clicked(function()
    if manager:Share(photos.tempPhotoSavePath, 'image', 'facebook') then said.Text = say 'shared' end
  end)

  local function hang()
    if photos.Photo then
      picture.Texture = CS.UITexture(photos.Photo)
    else
      load('pictures/easel', function(easel) picture.Texture = easel end)
    end
  end
  hang()
  return picture, hang
end

-- Plays the video in the frame. If the player clicks again, it continues on the whole screen.
local function offerFilm(board, picture, hang)
  local watch = put(CS.Button, board, point(0, 1), point(560, 52), point(24, -24))
  local plays

  local function turn(on)
    plays = on
    watch.Caption = plays and say 'large' or say 'film'
  end
  turn(false)

  local function stop()
    CS.OZRIVideoPlayer.Instance:VideoStop()
    hang()
    turn(false)
  end

  watch:add_Clicked(function()
    if plays then
      stop()
      manager:PlayVideo(film)
    elseif CS.OZRIVideoAPI.InitSDK() then
      local player = CS.OZRIVideoPlayer.Instance
      player:SetPlayEventObserver { OnStop = stop }
      player:VideoPlay(picture, film)
      turn(true)
    end
  end)
end

function Board:Awake(object)
  local board = object:Add(CS.Panel)
  board:Paint(colors.DarkOat, colors.Ink)
  self.area = object:Get(CS.Area)
  self.area:Place(point(0.5, 0.5), point(984, 620), point(0, rise))

  local evening = put(CS.Image, board, point(0.5, 0), point(936, 132), point(0, 20))
  load('pictures/evening', function(picture) evening.Texture = picture end)
  styled(put(CS.Label, evening, point(0.5, 0), point(400, 50), point(0, 30)), 30, true, colors.Paper).Text = say 'title'
  styled(put(CS.Label, evening, point(0.5, 0), point(400, 30), point(0, 76)), 18, false, colors.Paper).Text =
    say('hello'):format(manager:GetUserData().name)

  local list = put(CS.ScrollList, board, point(0, 0), point(560, 362), point(24, 172))
  self.labels = {}
  for place, note in ipairs(notes) do self.labels[place] = pin(note, list) end
  offerFilm(board, hangPicture(board))

  local close = put(CS.Button, board, point(1, 1), point(352, 52), point(-24, -24))
  close.Caption = say 'close'
  close:add_Clicked(function() manager:Close() end)
end

function Board:Write()
  for place, note in ipairs(notes) do self.labels[place].text = note.text[Board.language] end
end

function Board:Update(passed)
  if self.area.Position.Y <= 0 then return end
  self.area.Position = point(0, math.max(0, self.area.Position.Y - rise * passed / seconds))
end

return Board
