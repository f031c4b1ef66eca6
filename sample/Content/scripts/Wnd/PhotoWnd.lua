-- A photo that the player has just taken. It can be saved.

local Window = require 'Window'
local LoginFlow = require 'LoginFlow'
local Notices = require 'Notices'
local Text = require 'Text'

local photos = CS.PhotoShootManager.Instance

local PhotoWnd = Window.Of 'MainWnd'

function PhotoWnd:Init()
  self:OnClick('keep', function()
    -- Saves the photo in its original size. It isn't sent to another app, so the channel is empty.
    CS.PlatformManager.Instance:ShareImg(photos.tempPhotoSavePath, '')
    Notices.Show(Text 'photo.kept')
  end)
end

function PhotoWnd:Shown()
  local role = LoginFlow.CurrentRole()
  photos:LoadScreenPhoto(self:Child 'photo')
  self:Draw { caption = role and role.name or '' }
end

return PhotoWnd
