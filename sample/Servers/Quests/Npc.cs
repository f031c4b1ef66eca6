namespace Servers;

/// <summary>What somebody says to players who talk with him. The client's tables have the lines by number.</summary>
sealed record Npc
{
    /// <summary>By what they are drawn as.</summary>
    public static Dictionary<string, Npc> All { get; } = Json.Table<Dictionary<string, Npc>>("npcs");

    /// <summary>By which the client's tables know him.</summary>
    public int Number { get; init; }

    /// <summary>The first lines of what he says when there is nothing to do.</summary>
    public int[] Chats { get; init; } = [];

    /// <summary>Players learn where he is only when an errand leads to him.</summary>
    public bool IsHidden { get; init; }
}
