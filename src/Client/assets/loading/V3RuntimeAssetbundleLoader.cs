namespace Game;

/// <summary>Knows only downloaded bundles, and keys as they stand in the mapping.</summary>
public class V3RuntimeAssetbundleLoader : AssetbundleLoader;
