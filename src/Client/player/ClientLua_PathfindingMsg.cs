using Game;

namespace Tovrin;

/// <summary>Tells scripts that the player's figure no longer walks to its goal.</summary>
[ForScripts]
public sealed class ClientLua_PathfindingMsg
{
    /// <summary>It has arrived.</summary>
    public bool isSuccess { get; set; }

    /// <summary>For scripts, which may say what the walk was for.</summary>
    public PathfindingTargetInfo? targetObjInfo { get; set; }

    public static void SendEndMsg(bool bSuccess) =>
        GameEvents.LevelMsg_RoleEndPathfinding.Raise(new ClientLua_PathfindingMsg { isSuccess = bSuccess });
}
