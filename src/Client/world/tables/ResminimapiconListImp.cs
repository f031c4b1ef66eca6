namespace PallixResource;

/// <summary>How things are shown on the small map.</summary>
public sealed partial class ResminimapiconListImp
{
    /// <summary>The highest priority that an icon has had.</summary>
    public static int LayerMax { get; private set; } = 40;

    public override void FormatData() => LayerMax = Rows.Select(row => row.Priority).DefaultIfEmpty(LayerMax).Max();

    public Resminimapicon? GetConfigByPrefab(string prefab) => (Resminimapicon?)dictTable.GetValueOrDefault(prefab);
}
