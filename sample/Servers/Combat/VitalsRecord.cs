namespace Servers;

/// <summary>How somebody was when he was last seen.</summary>
sealed class VitalsRecord
{
    public int Health { get; set; } = 100;

    public int Hunger { get; set; } = 100;

    public int Mind { get; set; } = 200;

    /// <summary>In degrees; below 0 it hurts.</summary>
    public int Warmth { get; set; } = VitalsRules.Pleasant;

    /// <summary>Dead.</summary>
    public bool Ghost { get; set; }
}
