namespace Game;

/// <summary>
/// The default loader. It loads only downloaded bundles, caches no assets, and handles one request per frame.
/// </summary>
public class DefaultAssetbundleLoader : AssetbundleLoader
{
    protected override bool KeepsAssets => false;

    protected override bool AnswersUnknownKeys => false;

    protected override bool RestsAfterEach => true;
}
