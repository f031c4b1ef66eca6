using Game;

namespace PallixResource;

/// <summary>What it takes to open an area at home.</summary>
public sealed partial class ReshomeareaopenListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            row.NeedCurrencyDict = row.NeedCurrency.LuaString2Dic();
            row.NeedItemDict = row.NeedItem.LuaString2Dic();
        }
    }
}
