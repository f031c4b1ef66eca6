using Game;

namespace PallixResource;

/// <summary>Which symbols of a figure are hidden.</summary>
public sealed partial class RessymbolvisiableListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows)
            row.InitSymbolVisiable();
    }
}
