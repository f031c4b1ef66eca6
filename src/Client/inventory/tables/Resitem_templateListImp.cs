using Game;

namespace PallixResource;

/// <summary>What items are like, by the names of their templates.</summary>
public sealed partial class Resitem_templateListImp
{
    Dictionary<string, Resitem_template> mdic = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
            row.Initial();
        mdic = RowsBy(row => row.Name);
    }

    public Resitem_template? GetItem(string name) => mdic.GetValueOrDefault(name);
}
