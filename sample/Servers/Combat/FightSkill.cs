namespace Servers;

/// <summary>How a kind of creature fights. Times are in seconds.</summary>
sealed record FightSkill
{
    public int Damage { get; init; }

    /// <summary>The range of an attack, from the edge of its body.</summary>
    public float Reach { get; init; } = 0.8f;

    /// <summary>How much farther away the player may be when the attack lands.</summary>
    public float Slack { get; init; } = 0.5f;

    /// <summary>The time between two attacks.</summary>
    public double Every { get; init; } = 1.6;

    /// <summary>The time from the start of an attack until it lands.</summary>
    public double Hits { get; init; } = 0.45;

    /// <summary>The buff that its victims get; empty if there is none.</summary>
    public string Buff { get; init; } = "";

    /// <summary>How near players may come before it attacks. With 0, it only fights back.</summary>
    public float Sight { get; init; }
}

/// <summary>What a creature does while it chases a player.</summary>
enum ChaseResult
{
    Unchanged,

    /// <summary>It changes direction, or stops.</summary>
    Moves,

    /// <summary>It starts an attack.</summary>
    Attacks,

    /// <summary>The attack lands.</summary>
    Hits,
}
