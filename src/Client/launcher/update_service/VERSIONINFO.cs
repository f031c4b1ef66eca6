namespace Game;

/// <summary>A version with four numbers, such as "1.11.0.0".</summary>
public readonly record struct APPVERSION(ushort Major, ushort Minor, ushort Revision, ushort Data) : IComparable<APPVERSION>
{
    /// <returns>Null if it isn't a version.</returns>
    public static APPVERSION? Parse(string? version)
    {
        string[] parts = version?.Trim().Split('.') ?? [];
        var numbers = new ushort[4];
        for (int i = 0; i < numbers.Length; i++)
        {
            if (parts.Length != numbers.Length || !ushort.TryParse(parts[i], out numbers[i]))
                return null;
        }
        return new APPVERSION(numbers[0], numbers[1], numbers[2], numbers[3]);
    }

    public int CompareTo(APPVERSION other) =>
        (Major, Minor, Revision, Data).CompareTo((other.Major, other.Minor, other.Revision, other.Data));

    public override string ToString() => $"{Major}.{Minor}.{Revision}.{Data}";
}

/// <summary>The result of a search for a new version.</summary>
public readonly record struct VERSIONINFO
{
    public bool isNeedUpdating { get; init; }

    public bool isForcedUpdating { get; init; }

    public APPVERSION newAppVersion { get; init; }

    public ulong needDownloadSize { get; init; }
}
