-- Whose land it is. The game asks before it offers more of it.

return {
  IsVisitHomeWorld = function() return not CS.GameApp.Instance.GameData.CurLevelData.IsMyRoom end,
}
