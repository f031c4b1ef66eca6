using System.Numerics;

namespace Tovrin;

/// <summary>A thing from the bag is let go over the world.</summary>
[ForScripts]
public sealed class ClientLua_DragItemReqInfoMsg
{
    /// <summary>In pixels from the bottom left.</summary>
    public Vector2 targetScreenPos { get; set; }

    public int itemObjectId { get; set; }
}
