using System.Numerics;
using Engine.Ui;

namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent<int> HomeLevelUp = new(GameMessage.HomeLevelUp);
    public static readonly GameEvent<bool> LevelMsg_OnHomeEnterBuildMenu = new(GameMessage.LevelMsg_OnHomeEnterBuildMenu);
    public static readonly GameEvent<bool> LevelMsg_OnHomeBuildModeChanged = new(GameMessage.LevelMsg_OnHomeBuildModeChanged);
    public static readonly GameEvent LevelMsg_OnSceneTouchBegin = new(GameMessage.LevelMsg_OnSceneTouchBegin);
    public static readonly GameEvent LevelMsg_OnResetSceneTouchBegin = new(GameMessage.LevelMsg_OnResetSceneTouchBegin);
    public static readonly GameEvent<UnitBase> ClickBuildModleBuilding = new(GameMessage.ClickBuildModleBuilding);
    public static readonly GameEvent<Rect> UnlockHomeTile = new(GameMessage.UnlockHomeTile);
    public static readonly GameEvent GameMsg_HideUnlockTileArrow = new(GameMessage.GameMsg_HideUnlockTileArrow);
    public static readonly GameEvent<Vector3> GameMsg_RefreshUnlockTilePosition =
        new(GameMessage.GameMsg_RefreshUnlockTilePosition);
    public static readonly GameEvent CameraMsg_FlollowOver = new(GameMessage.CameraMsg_FlollowOver);
    public static readonly GameEvent CameraMsg_FlollowOver_Immediately = new(GameMessage.CameraMsg_FlollowOver_Immediately);
}
