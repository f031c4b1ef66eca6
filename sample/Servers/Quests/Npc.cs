namespace Servers;

/// <summary>An NPC who talks with players. The client's tables contain the dialogues.</summary>
sealed record Npc
{
    /// <summary>By prefab.</summary>
    public static Dictionary<string, Npc> All { get; } = Json.Table<Dictionary<string, Npc>>("npcs");

    /// <summary>The id in the client's tables.</summary>
    public int Number { get; init; }

    /// <summary>The row in the client's table that lists only the favours. Otherwise, clients would mix them up with other quests.</summary>
    public int Favours { get; init; }

    /// <summary>The dialogues for players without a quest here, by the id of their first line. One is chosen at random.</summary>
    public int[] Chats { get; init; } = [];

    /// <summary>Whether the map shows the NPC only during quests that lead to them.</summary>
    public bool IsHidden { get; init; }
}
