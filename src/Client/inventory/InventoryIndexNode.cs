using Tovrin;

namespace Game;

/// <summary>A bag as the client shows it: a whole bag of the server, or a part of one.</summary>
[ForScripts]
public sealed class InventoryIndexNode
{
    /// <summary>The server's bag.</summary>
    public bag_type MainBagType { get; set; }

    /// <summary>Null if the server's bag isn't divided.</summary>
    public mainbag_type? SubBagType { get; set; }

    /// <summary>The first slot of the part in the server's bag; 0 for an undivided bag.</summary>
    public int StartIndex { get; set; }

    public int EndIndex { get; set; }

    public int MaxSize { get; set; }

    public string Name { get; set; } = "";

    public string IconName { get; set; } = "";

    /// <summary>The difference between the server's slots and the part's own, which start at 1.</summary>
    internal int Offset => SubBagType == null ? 0 : StartIndex - 1;
}
