using System.Numerics;
using Engine.Ui;

namespace Game;

public static partial class GameEvents
{
    /// <summary>Carries the new level of the player's home.</summary>
    public static readonly GameEvent<int> HomeLevelUp = new(GameMessage.HomeLevelUp);
    /// <summary>Raised by scripts when build mode starts or ends. Carries whether it is on.</summary>
    public static readonly GameEvent<bool> LevelMsg_OnHomeEnterBuildMenu = new(GameMessage.LevelMsg_OnHomeEnterBuildMenu);
    /// <inheritdoc cref="LevelMsg_OnHomeEnterBuildMenu"/>
    public static readonly GameEvent<bool> LevelMsg_OnHomeBuildModeChanged = new(GameMessage.LevelMsg_OnHomeBuildModeChanged);
    /// <summary>Raised by scripts when the player begins to drag the ground in build mode.</summary>
    public static readonly GameEvent LevelMsg_OnSceneTouchBegin = new(GameMessage.LevelMsg_OnSceneTouchBegin);
    /// <summary>Raised by scripts when the player stops dragging the ground.</summary>
    public static readonly GameEvent LevelMsg_OnResetSceneTouchBegin = new(GameMessage.LevelMsg_OnResetSceneTouchBegin);
    /// <summary>The player has clicked on a building in build mode.</summary>
    public static readonly GameEvent<UnitBase> ClickBuildModleBuilding = new(GameMessage.ClickBuildModleBuilding);
    /// <summary>The player has unlocked more land. Carries its area.</summary>
    public static readonly GameEvent<Rect> UnlockHomeTile = new(GameMessage.UnlockHomeTile);
    /// <summary>Hides the arrow that shows where more land can be unlocked.</summary>
    public static readonly GameEvent GameMsg_HideUnlockTileArrow = new(GameMessage.GameMsg_HideUnlockTileArrow);
    /// <summary>Shows or moves the arrow for land that can be unlocked.</summary>
    public static readonly GameEvent<Vector3> GameMsg_RefreshUnlockTilePosition =
        new(GameMessage.GameMsg_RefreshUnlockTilePosition);
    /// <summary>The camera has been at its target for a moment. Raised only once after the player has entered the home.</summary>
    public static readonly GameEvent CameraMsg_FlollowOver = new(GameMessage.CameraMsg_FlollowOver);
    /// <summary>The camera has reached its target.</summary>
    public static readonly GameEvent CameraMsg_FlollowOver_Immediately = new(GameMessage.CameraMsg_FlollowOver_Immediately);
}
