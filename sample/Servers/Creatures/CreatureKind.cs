using Tovrin;

namespace Servers;

/// <summary>How all creatures of one kind look and behave. Lengths are in steps, speeds in hundredths of one a second.</summary>
sealed record CreatureKind
{
    public const string Idle = "idle_loop";

    /// <summary>The client draws it by this name.</summary>
    public required string Prefab { get; init; }

    /// <summary>At which its feet hold the ground.</summary>
    public int Speed { get; init; }

    /// <summary>What it lives on; nowhere by itself when there is none.</summary>
    public Ground[] Grounds { get; init; } = [];

    /// <summary>The largest number that live together.</summary>
    public int Family { get; init; } = 1;

    /// <summary>How far it goes from its home; 0 only turns on the spot.</summary>
    public float Roams { get; init; }

    /// <summary>How near a player may come before it flees.</summary>
    public float Shy { get; init; }

    public string Flight { get; init; } = "run_loop";

    /// <summary>What it does for a while instead of standing.</summary>
    public string? Pastime { get; init; }

    /// <summary>What it does towards players who come near.</summary>
    public string? Greeting { get; init; }

    /// <summary>The sound by which it is heard now and then.</summary>
    public string Voice { get; init; } = "";

    /// <summary>Rests by day instead of by night.</summary>
    public bool Nocturnal { get; init; }

    /// <summary>Half its width.</summary>
    public float Room { get; init; } = 0.5f;

    /// <summary>0: nobody would hurt it.</summary>
    public int Health { get; init; }

    /// <summary>None: it flees from who hurts it.</summary>
    public FightSkill? Fight { get; init; }

    /// <summary>Goods that lie around when it has died, and how many.</summary>
    public Dictionary<string, int> Drops { get; init; } = [];

    /// <summary>Seconds after its death until another one lives there; 0: none ever does.</summary>
    public double Returns { get; init; } = 600;

    /// <summary>Of somebody who is dressed as players are.</summary>
    public Avatar? Looks { get; init; }

    /// <summary>Across, in hundredths.</summary>
    public int Shadow { get; init; } = 150;
}
