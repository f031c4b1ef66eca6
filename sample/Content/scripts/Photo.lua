-- Photos and videos of the game.

local Notices, Text = require 'Notices', require 'Text'

local films = CS.OZRIVideoAPI

local observer = {}

function observer:OnStart()
  self.runs = true
  Notices.Show(Text 'film.begins')
end

function observer:OnComplete(code)
  self.runs = false
  Notices.Show(Text(code == 0 and 'film.kept' or 'film.lost'))
end

-- Starts or ends a video.
local function film()
  if observer.runs then
    films.StopRecord()
  elseif films.InitSDK() then
    films.SetRecordEventObserver(observer)
    films.StartRecord 'film'
  end
end

return function(wnd)
  wnd:OnKey('P', function() CS.PhotoShootManager.Instance:TakePhotoShoot() end)
  wnd:OnKey('K', film)
  wnd:OnEvent('BeginSharePhoto', function() uiMgr:OpenWindow('PhotoWnd', true) end)
end
