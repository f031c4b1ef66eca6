namespace Game;

/// <summary>Loads only downloaded bundles. Its keys are case-sensitive.</summary>
public class V3RuntimeAssetbundleLoader : AssetbundleLoader;
