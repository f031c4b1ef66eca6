/*
 * Fills in each row's parsed date and costs through the extension method in Game, and selects rows
 * into new lists.
 */
using Game;

namespace PallixResource;

/// <summary>Temporary activities.</summary>
public sealed partial class ResactivityListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows)
            row.FormatData();
    }

    public List<Resactivity> GetItemList(Func<Resactivity, bool> isWanted) => [.. Rows.Where(isWanted)];
}
