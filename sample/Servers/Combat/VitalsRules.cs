namespace Servers;

sealed record VitalsRules
{
    /// <summary>The temperature at which players are neither cold nor hot.</summary>
    public const int Pleasant = 30;

    /// <summary>The maximum health on the first level.</summary>
    public int Health { get; init; }

    /// <summary>How much the maximum health grows with each level.</summary>
    public int HealthPerLevel { get; init; }

    public int Hunger { get; init; }

    /// <summary>Hunger doesn't reduce health below this, so that nobody starves while they are away from the keyboard.</summary>
    public int HealthOfHungry { get; init; }

    /// <summary>The maximum sanity.</summary>
    public int Mind { get; init; }

    /// <summary>How long it takes to lose one point of hunger.</summary>
    public double SecondsToHunger { get; init; }

    /// <summary>How long it takes until the player is one degree nearer to the temperature of the air.</summary>
    public double SecondsToCool { get; init; }

    /// <summary>How long it takes to lose a point of sanity in the dark, or to regain one in the light.</summary>
    public double SecondsToFear { get; init; }

    /// <summary>How long it takes to lose a point of health from hunger or cold.</summary>
    public double SecondsToSuffer { get; init; }

    public int HealthAfterDeath { get; init; }

    /// <summary>Where players respawn.</summary>
    public Portal[] Portals { get; init; } = [];

    public sealed record Portal(int X, int Z);
}
