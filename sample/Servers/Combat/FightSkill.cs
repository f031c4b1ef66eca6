namespace Servers;

/// <summary>How creatures of one kind fight. Lengths are in steps, times in seconds.</summary>
sealed record FightSkill
{
    public int Damage { get; init; }

    /// <summary>From the edge of its body.</summary>
    public float Reach { get; init; } = 0.8f;

    /// <summary>Who has gone so much farther in the meantime is still hit.</summary>
    public float Slack { get; init; } = 0.5f;

    /// <summary>From one blow to the next.</summary>
    public double Every { get; init; } = 1.6;

    /// <summary>From the beginning of a blow until it hits.</summary>
    public double Hits { get; init; } = 0.45;

    /// <summary>What whom it hits gets for a while; empty: nothing.</summary>
    public string Buff { get; init; } = "";

    /// <summary>How near players may come before it attacks; 0: it only strikes back.</summary>
    public float Sight { get; init; }
}

/// <summary>What a creature that hunts somebody does now.</summary>
enum ChaseResult
{
    /// <summary>The same as before.</summary>
    Unchanged,

    /// <summary>It walks another way, or stops.</summary>
    Moves,

    /// <summary>It begins a blow.</summary>
    Attacks,

    /// <summary>The blow hits who is there.</summary>
    Hits,
}
