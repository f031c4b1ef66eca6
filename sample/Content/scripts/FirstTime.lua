-- Whether the player's character sees something for the first time, such as an explanation. The server remembers it.
--   if FirstTime 'night' then ... end
-- With true as the second argument, it is only asked, and can still happen.

-- The numbers are saved, so never change one.
local ids <const> = {
  cellar = 1, night = 2, -- explanations
  BagWnd = 3, CraftWnd = 4, TaskWnd = 5, MapWnd = 6, BuildWnd = 7, -- windows that the player has opened
}

return function(name, isQuestion)
  local settings = CS.GameApp.Instance.GameData.SettingData
  local seen = settings:GetMessage(CS.SettingType.EducationShow)
  if seen and seen.Educationid:Contains(ids[name]) then return false end
  if isQuestion then return true end
  settings:Change(CS.EducationShow, function(record) record.Educationid:Add(ids[name]) end)
  return true
end
