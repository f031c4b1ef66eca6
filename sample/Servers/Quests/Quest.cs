namespace Servers;

/// <summary>Something that players are asked to do.</summary>
sealed record Quest
{
    /// <summary>By number, in the order in which they are told.</summary>
    public static Dictionary<int, Quest> All { get; } = Json.Table<Dictionary<int, Quest>>("quests")
        .ToDictionary(row => row.Key, row => row.Value with { Number = row.Key });

    /// <summary>The client's table has its texts by it.</summary>
    public int Number { get; private init; }

    /// <summary>The one that must be done before; 0: none.</summary>
    public int After { get; init; }

    /// <summary>Who asks for it. Without anybody it is clear by itself.</summary>
    public string? By { get; init; }

    /// <summary>The first line of what he says then, in the client's table.</summary>
    public int Asks { get; init; }

    /// <summary>What to come by, and how much of it. It may be had already.</summary>
    public Dictionary<string, int> Steps { get; init; } = [];

    /// <summary>Who wants to hear that it is done.</summary>
    public string? To { get; init; }

    /// <summary>He wants to have what the player came by, not only to hear of it.</summary>
    public bool Keeps { get; init; }

    /// <summary>The first line of what is said to that, or by whom the errand leads to.</summary>
    public int Thanks { get; init; }

    /// <summary>The first line of what others say to whom it leads, if that is something else.</summary>
    public Dictionary<string, int> Says { get; init; } = [];

    public Dictionary<string, int> Gifts { get; init; } = [];

    /// <summary>It must be done in so many seconds, or be asked for again; 0: there is no hurry.</summary>
    public int Seconds { get; init; }

    /// <summary>
    /// Who asks for it likes the player better afterwards. His sign tells of it, and the player asks him for it, and hands it over,
    /// without being spoken to.
    /// </summary>
    public bool IsFavour { get; init; }

    /// <summary>Who has done it once can do it again whenever he has what it takes.</summary>
    public bool IsTrade { get; init; }

    public bool Needs(string npc) => To == npc || Steps.ContainsKey(npc);
}
