-- Whether the player is a guest. The game asks before it offers to unlock land.

return {
  IsVisitHomeWorld = function() return not CS.GameApp.Instance.GameData.CurLevelData.IsMyRoom end,
}
