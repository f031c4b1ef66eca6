using Tovrin;

namespace Game;

/// <summary>One bag of a unit as the client shows it: a bag of the server's, or a part of one.</summary>
[ForScripts]
public sealed class InventoryIndexNode
{
    /// <summary>The server's bag.</summary>
    public bag_type MainBagType { get; set; }

    /// <summary>None when the server's bag isn't divided.</summary>
    public mainbag_type? SubBagType { get; set; }

    /// <summary>The first slot of the part, as the server counts; 0 for an undivided bag.</summary>
    public int StartIndex { get; set; }

    public int EndIndex { get; set; }

    public int MaxSize { get; set; }

    public string Name { get; set; } = "";

    public string IconName { get; set; } = "";

    /// <summary>What lies between the server's count of slots, and the bag's own from 1.</summary>
    internal int Offset => SubBagType == null ? 0 : StartIndex - 1;
}
