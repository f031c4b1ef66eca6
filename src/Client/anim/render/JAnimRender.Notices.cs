/*
 * Holds the callbacks through which a figure reports its loading and playback, and the methods
 * that invoke them. TellShown decides from the texture state which notices are due, while
 * OnAssetLoading and OnAssetLoadingComplete check for themselves whether their notice still
 * applies.
 */
namespace Game;

public sealed partial class JAnimRender
{
    /// <summary>It was shown with all textures once.</summary>
    bool isAnimReady;

    bool hasSendAssetLoading;

    /// <summary>Gets whether it loops, and its name.</summary>
    public Action<bool, string>? Complete;

    public Action<JAnimRender>? JComplete;
    public Action? LoadAssetsComplete;
    /// <summary>
    /// With BLoadAsync off, LoadAnims returns without raising this.
    /// </summary>
    public Action? LoadAnimComplete;
    public Action? ShownAnimComplete;
    public Action? AssetLoading;
    public Action? AssetLoadingComplete;

    /// <summary>A script's function may hold the figure that it hears of, which neither collector sees.</summary>
    protected override void OnDestroy()
    {
        (Complete, JComplete, WhenRefreshFrame) = (null, null, null);
        LoadAssetsComplete = LoadAnimComplete = ShownAnimComplete = AssetLoading = AssetLoadingComplete = null;
    }

    public void OnComplete()
    {
        Complete?.Invoke(PlayLoop, animName);
        // The callback before may have started another animation, so the figure can already have a
        // different AnimName here.
        JComplete?.Invoke(this);
    }

    public void OnLoadAssetsComplete() => LoadAssetsComplete?.Invoke();

    public void OnLoadAnimComplete() => LoadAnimComplete?.Invoke();

    public void OnShownAnimComplete() => ShownAnimComplete?.Invoke();

    public void OnAssetLoading()
    {
        if (!noTextureLoaded && !isAnimsLoading)
            return;
        hasSendAssetLoading = true;
        AssetLoading?.Invoke();
    }

    public void OnAssetLoadingComplete()
    {
        if (noTextureLoaded || isAnimsLoading)
            return;
        hasSendAssetLoading = false;
        AssetLoadingComplete?.Invoke();
    }

    /// <summary>
    /// The first complete display only sets isAnimReady. Later calls report missing assets once,
    /// then wait for OnAssetLoadingComplete to clear hasSendAssetLoading.
    /// </summary>
    void TellShown(bool texturesBefore)
    {
        if (mTextureLoaded && !isAnimReady)
            isAnimReady = true;
        else if (isAnimReady && hasSendAssetLoading)
            OnAssetLoadingComplete();
        else if (isAnimReady)
            OnAssetLoading();
        if (mTextureLoaded && !texturesBefore)
            OnShownAnimComplete();
    }
}
