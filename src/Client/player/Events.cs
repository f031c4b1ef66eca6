/*
 * Declares events that connect the player's code with its listeners. Each wraps one GameMessage
 * id, and its type argument fixes what Raise must be given.
 */
using System.Numerics;
using Tovrin;

namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent PlayerSelfLevelUp = new(GameMessage.PlayerSelfLevelUp);
    public static readonly GameEvent<bool> InControlLockUI = new(GameMessage.InControlLockUI);
    public static readonly GameEvent<Vector3> LevelMsg_LeftStick = new(GameMessage.LevelMsg_LeftStick);
    /// <summary>
    /// SendEndMsg raises this with only isSuccess set, so targetObjInfo is null at first.
    /// </summary>
    public static readonly GameEvent<ClientLua_PathfindingMsg> LevelMsg_RoleEndPathfinding =
        new(GameMessage.LevelMsg_RoleEndPathfinding);
    public static readonly GameEvent<bool> LevelMsg_ON_PLAYER_DIE_REBORN = new(GameMessage.LevelMsg_ON_PLAYER_DIE_REBORN);
    public static readonly GameEvent TaskTrack = new(GameMessage.TaskTrack);
    public static readonly GameEvent HideTaskTrack = new(GameMessage.HideTaskTrack);
}
