using System.Numerics;

namespace Tovrin;

/// <summary>Scripts ask the player's unit to walk somewhere, perhaps to build there.</summary>
[ForScripts]
public sealed class ClientLua_PathfindingReqInfoMsg
{
    /// <summary>How near is near enough.</summary>
    public float ArriveRd { get; set; }

    public Vector3 targetPos { get; set; }

    /// <summary>For scripts: what the walk is for.</summary>
    public PathfindingType pathfindingType { get; set; }

    /// <summary>The building from the bag; 0: none.</summary>
    public int itemObjId { get; set; }

    /// <summary>The recipe of the building.</summary>
    public string prefabName { get; set; } = "";

    public int Direction { get; set; }
}
