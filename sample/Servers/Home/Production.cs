namespace Servers;

/// <summary>What a structure or plant at home produces over time, in portions.</summary>
sealed record Production
{
    /// <summary>The items in a portion. The first one is the main one.</summary>
    public required Dictionary<string, int> Goods { get; init; }

    public string Main => Goods.Keys.First();

    /// <summary>The time for one portion.</summary>
    public required double Seconds { get; init; }

    /// <summary>How many portions it can hold. When it is full, it stops producing.</summary>
    public int Most { get; init; } = 1;

    /// <summary>The animations that show how much of the first portion has grown. The last one is for a complete portion.</summary>
    public string[] Stages { get; init; } = [];

    /// <summary>Whether it disappears after the harvest.</summary>
    public bool Once { get; init; }
}

/// <summary>The state of a plant, or of a structure that produces something.</summary>
sealed record CropRecord
{
    /// <summary>The growth that hasn't been harvested yet, in seconds.</summary>
    public double Grown { get; set; }

    /// <summary>When <see cref="Grown"/> was updated, see <see cref="Room.UnixTime"/>.</summary>
    public double Since { get; set; }

    /// <summary>Until then, it grows twice as fast.</summary>
    public double FasterUntil { get; set; }

    /// <summary>How often this portion was fertilized.</summary>
    public int Helped { get; set; }

    /// <summary>How many items guests have stolen from the next harvest.</summary>
    public int Taken { get; set; }
}
