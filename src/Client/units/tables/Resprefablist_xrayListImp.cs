namespace PallixResource;

/// <summary>The templates whose units show what is behind them.</summary>
public sealed partial class Resprefablist_xrayListImp
{
    readonly HashSet<string> names = [];

    public override void FormatData() => names.UnionWith(Rows.Select(row => row.Prefab));

    public bool Contains(string prefab) => names.Contains(prefab);
}
