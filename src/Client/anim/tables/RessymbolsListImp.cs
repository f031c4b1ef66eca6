using System.Globalization;
using System.Numerics;

namespace PallixResource;

/// <summary>Which symbol of a unit something follows that is attached to it.</summary>
public sealed partial class RessymbolsListImp
{
    public Dictionary<string, Ressymbols> LocalRessymbols { get; set; } = [];

    public override void FormatData()
    {
        LocalRessymbols = [];
        foreach (var row in Rows)
        {
            if (LocalRessymbols.TryAdd(row.Prefab, row) && row.Offset.Split('%') is [var x, var y, var z])
                row.OffsetPos = new Vector3(ReadNumber(x), ReadNumber(y), ReadNumber(z));
        }
    }

    public Ressymbols? GetRessymbolsByPrefab(string prefab) => LocalRessymbols.GetValueOrDefault(prefab);

    /// <summary>The row of both, or that of the child under any parent.</summary>
    public Ressymbols? GetRessymbolsByPrefab(string parent, string child) =>
        GetRessymbolsByPrefab($"{parent}_{child}") ?? GetRessymbolsByPrefab(child + "_%");

    static float ReadNumber(string text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float number) ? number : 0;
}
