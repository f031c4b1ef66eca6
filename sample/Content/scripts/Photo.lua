-- Pictures that the player takes of the world.

return function(wnd)
  wnd:OnKey('P', function() CS.PhotoShootManager.Instance:TakePhotoShoot() end)
  wnd:Hear('BeginSharePhoto', function() uiMgr:OpenWindow('PhotoWnd', true) end)
end
