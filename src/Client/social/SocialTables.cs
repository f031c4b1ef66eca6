using Game;

namespace PallixResource;

/// <summary>What players can take part in for a time.</summary>
public sealed partial class ResactivityListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows)
            row.FormatData();
    }

    public List<Resactivity> GetItemList(Func<Resactivity, bool> isWanted) => [.. Rows.Where(isWanted)];
}
