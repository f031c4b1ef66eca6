-- Photos and videos of the game.

local Notices, Text = require 'Notices', require 'Text'

local videos = CS.OZRIVideoAPI

local observer = {}

function observer:OnStart()
  self.isRecording = true
  Notices.Show(Text 'film.begins')
end

function observer:OnComplete(code)
  self.isRecording = false
  Notices.Show(Text(code == 0 and 'film.kept' or 'film.lost'))
end

-- Starts or ends a video.
local function toggleRecording()
  if observer.isRecording then
    videos.StopRecord()
  elseif videos.InitSDK() then
    videos.SetRecordEventObserver(observer)
    videos.StartRecord 'film'
  end
end

return function(wnd)
  wnd:OnKey('P', function() CS.PhotoShootManager.Instance:TakePhotoShoot() end)
  wnd:OnKey('K', toggleRecording)
  wnd:OnEvent('BeginSharePhoto', function() uiMgr:OpenWindow('PhotoWnd', true) end)
end
