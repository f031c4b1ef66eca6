using System.Numerics;

namespace Servers;

/// <summary>How the land of a home is divided into squares. As in clients, they are numbered row by row from the north, from 1.</summary>
/// <param name="Side">The side of a square in units.</param>
/// <param name="Across">The number of squares in a row. The south-west corner of the middle square is at 0, 0.</param>
/// <param name="Open">The squares that are open from the beginning.</param>
/// <param name="Rings">The rings of squares around the open ones. The last is also for rings farther out.</param>
sealed record AreaRules(int Side, int Across, int[] Open, AreaRules.Ring[] Rings)
{
    public static AreaRules Instance { get; } = Json.Table<AreaRules>("areas");

    public int SquareCount => Across * Across;

    /// <returns>The number of the square at a position; 0 outside of the land.</returns>
    public int At(Vector2 position)
    {
        int column = (int)MathF.Floor(position.X / Side) + Across / 2;
        int row = Across / 2 - (int)MathF.Floor(position.Y / Side);
        return column < 0 || row < 0 || column >= Across || row >= Across ? 0 : row * Across + column + 1;
    }

    public bool AreNeighbours(int area, int other) => Distance(area, other) == 1;

    /// <param name="area">Not one of the squares that are open from the beginning.</param>
    public Ring RingOf(int area) => Rings[Math.Min(Open.Min(open => Distance(area, open)), Rings.Length) - 1];

    /// <summary>The number of steps from one square to another. Steps are never diagonal.</summary>
    int Distance(int area, int other) =>
        Math.Abs((area - 1) % Across - (other - 1) % Across) + Math.Abs((area - 1) / Across - (other - 1) / Across);

    /// <param name="Level">The level that the home needs.</param>
    /// <param name="Price">The price of each square.</param>
    public sealed record Ring(int Level, Dictionary<string, int> Price);
}
