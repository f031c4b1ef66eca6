using System.Globalization;
using System.Numerics;

namespace PallixResource;

/// <summary>What the structures at home are for.</summary>
public sealed partial class Reshomestructure_globalListImp
{
    public readonly Dictionary<string, Reshomestructure_global> Reshomestructures = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            if (Reshomestructures.TryAdd(row.Structure, row) && ReadNumbers(row.Relativecoordinate) is [var right, var away, ..])
                row.Offset = new Vector2(right, away);
        }
    }

    public Reshomestructure_global? FindItemByPrefab(string prefab) =>
        prefab == "" ? null : Reshomestructures.GetValueOrDefault(prefab);

    /// <param name="cell">"{1.5, -2}"; one number alone is none.</param>
    static float[] ReadNumbers(string cell) => cell.Replace('{', ' ').Replace('}', ' ').Split(',') is { Length: > 1 } pieces
        ? [.. pieces.Take(2).Select(piece => float.Parse(piece, CultureInfo.InvariantCulture))]
        : [];
}
