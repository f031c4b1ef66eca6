/*
 * Indexes the structures by name and turns the text of each relative coordinate into the row's
 * Offset.
 */
using System.Globalization;
using System.Numerics;
using Engine;

namespace PallixResource;

/// <summary>What the structures at home are for.</summary>
public sealed partial class Reshomestructure_globalListImp
{
    public readonly Dictionary<string, Reshomestructure_global> Reshomestructures = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            // Braces become spaces, which the number parser skips: "{1.5,-2}" gives (1.5, -2).
            // Parts after the second are ignored. A repeated structure, or a cell with fewer than
            // two parts, is passed over without an error.
            if (!Reshomestructures.TryAdd(row.Structure, row)
                || row.Relativecoordinate.Replace('{', ' ').Replace('}', ' ').Split(',') is not [var right, var away, ..])
                continue;
            if (TryRead(right, out float x) && TryRead(away, out float y))
                row.Offset = new Vector2(x, y);
            else
                Log.Error($"The structure {row.ID} has no place to stand at \"{row.Relativecoordinate}\"");
        }

        static bool TryRead(string text, out float number) =>
            float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out number);
    }

    public Reshomestructure_global? FindItemByPrefab(string prefab) =>
        prefab == "" ? null : Reshomestructures.GetValueOrDefault(prefab);
}
