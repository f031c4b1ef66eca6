namespace Servers;

sealed record Quest
{
    /// <summary>By id, in the order of the story.</summary>
    public static Dictionary<int, Quest> All { get; } = Json.Table<Dictionary<int, Quest>>("quests")
        .ToDictionary(row => row.Key, row => row.Value with { Number = row.Key });

    /// <summary>The id in the client's table.</summary>
    public int Number { get; private init; }

    /// <summary>The quest that must be finished first; 0 if there is none.</summary>
    public int After { get; init; }

    /// <summary>The NPC or place that gives the quest; null if it starts automatically.</summary>
    public string? By { get; init; }

    /// <summary>The first line of the dialogue that offers it.</summary>
    public int Asks { get; init; }

    /// <summary>What to get or do, and how often. Items that the player already has count.</summary>
    public Dictionary<string, int> Steps { get; init; } = [];

    /// <summary>The NPC to whom the player reports; null if it ends automatically.</summary>
    public string? To { get; init; }

    /// <summary>Whether the NPC keeps the items that the player brings.</summary>
    public bool Keeps { get; init; }

    /// <summary>The first line when the player reports at the end, or talks to an NPC who is one of the <see cref="Steps"/>.</summary>
    public int Thanks { get; init; }

    /// <summary>First lines of NPCs who don't say <see cref="Thanks"/>.</summary>
    public Dictionary<string, int> Says { get; init; } = [];

    public Dictionary<string, int> Gifts { get; init; } = [];

    /// <summary>The time limit; 0 if there is none. Players who exceed it can get the quest again.</summary>
    public int Seconds { get; init; }

    /// <summary>
    /// Whether the quest makes the NPC like the player more. Such quests are accepted and handed in through the mark above the NPC,
    /// without a dialogue.
    /// </summary>
    public bool IsFavour { get; init; }

    /// <summary>Whether players can repeat it as often as they can pay.</summary>
    public bool IsTrade { get; init; }

    public bool Needs(string npc) => To == npc || Steps.ContainsKey(npc);
}
