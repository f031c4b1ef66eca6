using PallixResource;

namespace Game;

/// <summary>Parses the date in the column Icon, and the costs.</summary>
[ForScripts]
public static class ResactivityExtension
{
    public static void FormatData(this Resactivity row)
    {
        var tables = DBResourceSys.Getinstance();
        row.mIcon = tables.StringToDate(row.Icon);
        row.mCost = tables.StringToDic(row.Cost).ToDictionary(cost => cost.Key, cost => cost.Value.ToInt());
    }
}
