namespace PallixResource;

/// <summary>How units of a template look when nothing else was said. A template may have several rows.</summary>
public sealed partial class ResanimAsset_defaultListImp
{
    public Dictionary<string, AnimAsset> LocalAnimAsset { get; set; } = [];

    public Dictionary<string, ResanimAsset_default> PrefabAnimAsset { get; set; } = [];

    public override void FormatData()
    {
        PrefabAnimAsset = RowsBy(row => row.Prefab);
        LocalAnimAsset = PrefabAnimAsset.ToDictionary(row => row.Key, row => new AnimAsset { RawData = row.Value });
        foreach (var row in Rows)
        {
            var names = LocalAnimAsset[row.Prefab].AnimAssets;
            names.AddRange(SplitNames(row.AnimAsset).Except(names).ToArray());
        }
    }

    /// <summary>All that is loaded for a template, and its last row.</summary>
    public sealed class AnimAsset
    {
        public List<string> AnimAssets = [];
        public required ResanimAsset_default RawData;
    }
}
