using System.Numerics;

namespace Servers;

/// <summary>How the land of a home is divided. Clients number its squares alike: in rows from the north, from 1 on.</summary>
/// <param name="Side">Of a square, in steps.</param>
/// <param name="Across">So many squares lie beside each other. The lower corner of the middle one is the middle of the map.</param>
/// <param name="Open">Those that belong to the home from the beginning.</param>
/// <param name="Levels">Of the home, for the same squares as <paramref name="Prices"/>.</param>
/// <param name="Prices">Goods for one beside the first ones, for one beside those, and so on; the last holds for all beyond.</param>
sealed record AreaRules(int Side, int Across, int[] Open, int[] Levels, Dictionary<string, int>[] Prices)
{
    public static AreaRules Instance { get; } = Json.Table<AreaRules>("areas");

    /// <returns>0 outside of the land.</returns>
    public int At(Vector2 place)
    {
        int column = (int)MathF.Floor(place.X / Side) + Across / 2;
        int row = Across / 2 - (int)MathF.Floor(place.Y / Side);
        return column < 0 || row < 0 || column >= Across || row >= Across ? 0 : row * Across + column + 1;
    }

    public bool AreNeighbours(int area, int other) => Distance(area, other) == 1;

    public Dictionary<string, int> PriceOf(int area) => Prices[RingOf(area)];

    public int LevelOf(int area) => Levels[RingOf(area)];

    int RingOf(int area) => Math.Min(Open.Min(open => Distance(area, open)), Prices.Length) - 1;

    /// <summary>In squares that one crosses.</summary>
    int Distance(int area, int other) =>
        Math.Abs((area - 1) % Across - (other - 1) % Across) + Math.Abs((area - 1) / Across - (other - 1) / Across);
}
