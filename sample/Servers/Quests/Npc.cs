namespace Servers;

/// <summary>An NPC who talks with players. The client's tables contain the dialogues.</summary>
sealed record Npc
{
    /// <summary>By prefab.</summary>
    public static Dictionary<string, Npc> All { get; } = Json.Table<Dictionary<string, Npc>>("npcs");

    /// <summary>The id in the client's tables.</summary>
    public int Number { get; init; }

    /// <summary>The first lines of random dialogues.</summary>
    public int[] Chats { get; init; } = [];

    /// <summary>Whether the map shows the NPC only during quests that lead there.</summary>
    public bool IsHidden { get; init; }
}
