using System.Globalization;

namespace Servers;

/// <summary>How badly a server behaves towards its clients, for trying out what a client makes of it.</summary>
public sealed record Faults
{
    /// <summary>The connection is cut after so many bytes.</summary>
    public int? Cut { get; init; }

    /// <summary>Nothing goes out in pieces larger than this.</summary>
    public int? Split { get; init; }

    /// <summary>Milliseconds before each piece.</summary>
    public int Delay { get; init; }

    /// <summary>In every so-many-th frame a byte is wrong.</summary>
    public int? Corrupt { get; init; }

    /// <summary>How often every message is sent; the copies are counted as messages of their own.</summary>
    public int Flood { get; init; } = 1;

    /// <summary>Connections are accepted, and nothing is ever said.</summary>
    public bool Silent { get; init; }

    /// <summary>Pings get no pong.</summary>
    public bool Deaf { get; init; }

    /// <summary>Messages are counted from another start than the one agreed on.</summary>
    public bool Miscount { get; init; }

    /// <summary>The server's half of the key is empty.</summary>
    public bool Keyless { get; init; }

    /// <summary>Reads a list such as "split=7 delay=20 deaf".</summary>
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
                _ => throw new FormatException($"There is no fault \"{parts[0]}\""),
            };
        }
        return faults;
    }
}
