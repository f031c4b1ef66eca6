namespace Servers;

sealed record Quest
{
    static readonly Dictionary<string, Quest> byName = Json.Table<Dictionary<string, Quest>>("quests");

    /// <summary>By id, in the order of the story.</summary>
    public static Dictionary<int, Quest> All { get; } = byName.Values.ToDictionary(quest => quest.Id);

    /// <summary>The id in the client's table.</summary>
    public required int Id { get; init; }

    /// <summary>The quest that must be finished first; empty if there is none.</summary>
    public string After { get; init; } = "";

    /// <summary>The id of that quest; 0 if there is none.</summary>
    public int Previous => After == "" ? 0 : byName[After].Id;

    /// <summary>The NPC or place that gives the quest; null if it starts automatically.</summary>
    public string? By { get; init; }

    /// <summary>The first line of the dialogue that offers it.</summary>
    public int Asks { get; init; }

    /// <summary>What to get or do, and how often. Items that the player already has count.</summary>
    public Dictionary<string, int> Goals { get; init; } = [];

    /// <summary>The NPC to whom the player reports; null if it ends automatically.</summary>
    public string? To { get; init; }

    /// <summary>Whether the NPC keeps the items that the player brings.</summary>
    public bool Keeps { get; init; }

    /// <summary>The first line when the player reports at the end, or talks to an NPC who is one of the <see cref="Goals"/>.</summary>
    public int Thanks { get; init; }

    /// <summary>First lines of NPCs who don't say <see cref="Thanks"/>.</summary>
    public Dictionary<string, int> Says { get; init; } = [];

    public Dictionary<string, int> Gifts { get; init; } = [];

    /// <summary>
    /// The time limit; 0 if there is none. Players who exceed it can get the quest again. It is only offered by day, so that it ends before
    /// it gets dark.
    /// </summary>
    public int Seconds { get; init; }

    /// <summary>
    /// Whether the quest makes the NPC like the player more. Such quests are accepted and handed in through the mark above the NPC,
    /// without a dialogue.
    /// </summary>
    public bool IsFavour { get; init; }

    /// <summary>Whether players can repeat it as often as they can pay.</summary>
    public bool IsTrade { get; init; }

    public bool Needs(string npc) => To == npc || Goals.ContainsKey(npc);
}
