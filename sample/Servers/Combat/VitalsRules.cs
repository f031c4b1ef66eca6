namespace Servers;

/// <summary>What bodies bear.</summary>
sealed record VitalsRules
{
    /// <summary>Degrees in which nobody is cold or hot.</summary>
    public const int Pleasant = 30;

    public int Health { get; init; }

    /// <summary>So much more somebody has with each level after the first.</summary>
    public int HealthPerLevel { get; init; }

    public int Hunger { get; init; }

    /// <summary>Hunger takes health until so much is left: nobody starves who is called away.</summary>
    public int HealthOfHungry { get; init; }

    public int Mind { get; init; }

    /// <summary>Each of these seconds it is one less.</summary>
    public double SecondsToHunger { get; init; }

    /// <summary>In these seconds somebody is a degree nearer to the air around him.</summary>
    public double SecondsToCool { get; init; }

    /// <summary>In these seconds the dark takes one of somebody's mind, and light gives one back.</summary>
    public double SecondsToFear { get; init; }

    /// <summary>In these seconds hunger and cold take one health.</summary>
    public double SecondsToSuffer { get; init; }

    /// <summary>Whoever comes back has so much.</summary>
    public int HealthAfterDeath { get; init; }

    /// <summary>Where the dead come back.</summary>
    public Portal[] Portals { get; init; } = [];

    public sealed record Portal(int X, int Z);
}
