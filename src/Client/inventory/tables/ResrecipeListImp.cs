using System.Text.RegularExpressions;
using Engine;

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
            {
                if (!int.TryParse(pair.Groups["Key"].ValueSpan, out int item) || !int.TryParse(pair.Groups["Value"].ValueSpan, out int count)
                    || !row.Table.TryAdd(item, count))
                    Log.Error($"Recipe {row.Id} has a material that counts for nothing: {pair.Value}");
            }
        }
        return Rows.GroupBy(row => row.Tabid).ToDictionary(tab => tab.Key, tab => tab.OrderBy(row => row.Sort).ToList());
    }

    [GeneratedRegex(@"\{\s*(?<Key>[0-9]+)\s*,\s*(?<Value>[0-9]+)\s*\}")]
    private static partial Regex Material();
}
