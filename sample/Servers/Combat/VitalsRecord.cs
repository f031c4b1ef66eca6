namespace Servers;

sealed class VitalsRecord
{
    public int Health { get; set; } = 100;

    /// <summary>Players are hungrier the lower it is. At 0, they lose health.</summary>
    public int Hunger { get; set; } = 100;

    /// <summary>The sanity.</summary>
    public int Mind { get; set; } = 200;

    /// <summary>In degrees. Below 0, the player loses health.</summary>
    public int Warmth { get; set; } = VitalsRules.Pleasant;

    public bool Ghost { get; set; }

    /// <summary>The latest cause of death.</summary>
    public string Cause { get; set; } = "";
}
