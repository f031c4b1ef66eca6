-- Whether the player's character sees something for the first time, such as an explanation. The server remembers it.
--   if FirstTime 'dungeon' then ... end

-- The numbers are saved, so never change one.
local ids <const> = { dungeon = 1 }

return function(name)
  local settings = CS.GameApp.Instance.GameData.SettingData
  local seen = settings:GetMessage(CS.SettingType.EducationShow)
  if seen and seen.Educationid:Contains(ids[name]) then return false end
  settings:Change(CS.EducationShow, function(record) record.Educationid:Add(ids[name]) end)
  return true
end
