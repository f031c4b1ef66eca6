namespace Servers;

/// <summary>What something that stands at home brings forth while time passes, portion by portion.</summary>
sealed record Production
{
    /// <summary>A portion. The first one is what somebody would grow it for.</summary>
    public required Dictionary<string, int> Goods { get; init; }

    public string Main => Goods.Keys.First();

    /// <summary>Until a portion is there.</summary>
    public required double Seconds { get; init; }

    /// <summary>So many portions wait for somebody; then it stands still.</summary>
    public int Most { get; init; } = 1;

    /// <summary>What the figure plays while the first portion grows, and at last when it is there.</summary>
    public string[] Stages { get; init; } = [];

    /// <summary>Nothing is left of it after the harvest.</summary>
    public bool Once { get; init; }
}

/// <summary>How far it has come.</summary>
sealed record CropRecord
{
    /// <summary>In seconds, of what hasn't been harvested.</summary>
    public double Grown { get; set; }

    /// <summary>When that was so, as <see cref="Room.UnixTime"/>.</summary>
    public double Since { get; set; }

    /// <summary>Until then each second counts twice.</summary>
    public double FasterUntil { get; set; }

    /// <summary>How often somebody has made this portion grow faster.</summary>
    public int Helped { get; set; }

    /// <summary>So many of the main good a guest has taken out of what waits to be harvested.</summary>
    public int Taken { get; set; }
}
