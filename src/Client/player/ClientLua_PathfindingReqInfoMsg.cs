using System.Numerics;

namespace Tovrin;

/// <summary>A script requests that the player walks somewhere, perhaps to build there.</summary>
[ForScripts]
public sealed class ClientLua_PathfindingReqInfoMsg
{
    /// <summary>The distance at which the player has arrived.</summary>
    public float ArriveRd { get; set; }

    public Vector3 targetPos { get; set; }

    /// <summary>Scripts can store the purpose of the walk here.</summary>
    public PathfindingType pathfindingType { get; set; }

    /// <summary>The id of the item in the bag that becomes the building; 0 if there is none.</summary>
    public int itemObjId { get; set; }

    /// <summary>The recipe of the building.</summary>
    public string prefabName { get; set; } = "";

    public int Direction { get; set; }
}
