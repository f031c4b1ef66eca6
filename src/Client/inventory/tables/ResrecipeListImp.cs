using System.Text.RegularExpressions;
using Game;

namespace PallixResource;

/// <summary>What can be made out of what.</summary>
public sealed partial class ResrecipeListImp
{
    Dictionary<int, List<Resrecipe>>? tabIdFilter;

    /// <summary>The recipes of each tab, in their order. Their materials are there once this was read.</summary>
    public Dictionary<int, List<Resrecipe>> TabIdFilter => tabIdFilter ??= FilterByTabId();

    Dictionary<int, List<Resrecipe>> FilterByTabId()
    {
        foreach (var row in Rows)
        {
            foreach (Match pair in Material().Matches(row.MaterialIdNum))
                row.Table.Add(pair.Groups["Key"].Value.ToInt(), pair.Groups["Value"].Value.ToInt());
        }
        return Rows.OrderBy(row => row.Sort).GroupBy(row => row.Tabid).ToDictionary(tab => tab.Key, tab => tab.ToList());
    }

    [GeneratedRegex(@"\{\s*(?<Key>[0-9]+)\s*,\s*(?<Value>[0-9]+)\s*\}")]
    private static partial Regex Material();
}
