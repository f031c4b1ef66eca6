using Tovrin;

namespace Servers;

/// <summary>How a kind of creature looks and behaves. Speeds are in hundredths of a unit per second.</summary>
sealed record CreatureKind
{
    public const string Idle = "idle_loop";

    /// <summary>The name by which clients find its figure.</summary>
    public required string Prefab { get; init; }

    /// <summary>The speed that fits its animation.</summary>
    public int Speed { get; init; }

    /// <summary>Where it lives; empty if it isn't placed automatically.</summary>
    public Ground[] Grounds { get; init; } = [];

    /// <summary>The maximum size of a group.</summary>
    public int Family { get; init; } = 1;

    /// <summary>How far from its home it walks. With 0, it only turns on the spot.</summary>
    public float Roams { get; init; }

    /// <summary>How near players may come before it flees.</summary>
    public float Shy { get; init; }

    /// <summary>The animation that it plays while it flees.</summary>
    public string Flight { get; init; } = "run_loop";

    /// <summary>An animation that it sometimes plays instead of standing still.</summary>
    public string? Pastime { get; init; }

    /// <summary>The animation with which it greets players.</summary>
    public string? Greeting { get; init; }

    /// <summary>A sound that it sometimes makes.</summary>
    public string Voice { get; init; } = "";

    public bool Nocturnal { get; init; }

    /// <summary>The radius of the space that it takes up.</summary>
    public float Room { get; init; } = 0.5f;

    /// <summary>0 if it can't be attacked.</summary>
    public int Health { get; init; }

    /// <summary>Null if it never fights back.</summary>
    public FightSkill? Fight { get; init; }

    /// <summary>Items that it drops when it dies, with their counts.</summary>
    public Dictionary<string, int> Drops { get; init; } = [];

    /// <summary>Seconds until it respawns; 0 if it doesn't.</summary>
    public double Returns { get; init; } = 600;

    /// <summary>The looks of an NPC who is dressed like a player.</summary>
    public Avatar? Looks { get; init; }

    /// <summary>The diameter of its shadow, in hundredths.</summary>
    public int Shadow { get; init; } = 150;
}
