using System.Numerics;

namespace Tovrin;

/// <summary>The player drops an item from the bag somewhere in the world.</summary>
[ForScripts]
public sealed class ClientLua_DragItemReqInfoMsg
{
    /// <summary>In pixels from the bottom left of the screen.</summary>
    public Vector2 targetScreenPos { get; set; }

    public int itemObjectId { get; set; }
}
