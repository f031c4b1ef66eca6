namespace Game;

/// <summary>
/// What a module uses that sets no other loader: it knows only downloaded bundles, keeps no assets, and serves one request a
/// frame.
/// </summary>
public class DefaultAssetbundleLoader : AssetbundleLoader
{
    protected override bool KeepsAssets => false;

    protected override bool AnswersUnknownKeys => false;

    protected override bool RestsAfterEach => true;
}
