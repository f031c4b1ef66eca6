using Game;

namespace Tovrin;

/// <summary>Reports to scripts that the player's walk has ended.</summary>
[ForScripts]
public sealed class ClientLua_PathfindingMsg
{
    /// <summary>The player has arrived.</summary>
    public bool isSuccess { get; set; }

    /// <summary>Scripts can store the purpose of the walk here.</summary>
    public PathfindingTargetInfo? targetObjInfo { get; set; }

    public static void SendEndMsg(bool bSuccess) =>
        GameEvents.LevelMsg_RoleEndPathfinding.Raise(new ClientLua_PathfindingMsg { isSuccess = bSuccess });
}
