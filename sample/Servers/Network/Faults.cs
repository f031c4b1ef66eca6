using System.Globalization;

namespace Servers;

/// <summary>Simulated faults of a server, to test how clients handle them.</summary>
public sealed record Faults
{
    /// <summary>Ends the connection after this many bytes.</summary>
    public int? Cut { get; init; }

    /// <summary>Sends at most this many bytes at a time.</summary>
    public int? Split { get; init; }

    /// <summary>Milliseconds before each write.</summary>
    public int Delay { get; init; }

    /// <summary>Damages every frame if this is 1, every other frame if it is 2, and so on.</summary>
    public int? Corrupt { get; init; }

    /// <summary>How many copies of each message are sent. Each copy has its own sequence number.</summary>
    public int Flood { get; init; } = 1;

    /// <summary>Accepts connections, but never sends anything.</summary>
    public bool Silent { get; init; }

    /// <summary>Doesn't respond to pings.</summary>
    public bool Deaf { get; init; }

    /// <summary>Sends wrong sequence numbers.</summary>
    public bool Miscount { get; init; }

    /// <summary>Sends an empty public key.</summary>
    public bool Keyless { get; init; }

    /// <param name="text">A list such as "split=7 delay=20 deaf".</param>
    public static Faults Parse(string text)
    {
        var faults = new Faults();
        foreach (string fault in text.Split([' ', ','], StringSplitOptions.RemoveEmptyEntries))
        {
            string[] parts = fault.Split('=', 2);
            int value = parts.Length == 2 ? int.Parse(parts[1], CultureInfo.InvariantCulture) : 1;
            faults = parts[0].ToLowerInvariant() switch
            {
                "cut" => faults with { Cut = value },
                "split" => faults with { Split = value },
                "delay" => faults with { Delay = value },
                "corrupt" => faults with { Corrupt = value },
                "flood" => faults with { Flood = value },
                "silent" => faults with { Silent = true },
                "deaf" => faults with { Deaf = true },
                "miscount" => faults with { Miscount = true },
                "keyless" => faults with { Keyless = true },
                _ => throw new FormatException($"Unknown fault: {parts[0]}"),
            };
        }
        return faults;
    }
}
