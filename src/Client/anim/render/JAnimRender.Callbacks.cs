namespace Game;

public sealed partial class JAnimRender
{
    /// <summary>Whether the figure was ever visible with all its textures.</summary>
    bool isAnimReady;

    bool hasSendAssetLoading;

    /// <summary>Called when the animation reaches its end. Receives whether it loops, and its name.</summary>
    public Action<bool, string>? Complete;

    public Action<JAnimRender>? JComplete;
    public Action? LoadAssetsComplete;
    public Action? LoadAnimComplete;
    public Action? ShownAnimComplete;
    public Action? AssetLoading;
    public Action? AssetLoadingComplete;

    /// <summary>
    /// Removes the callbacks. If a script's callback refers to this figure, no garbage collector would free this cycle of Lua and .NET.
    /// </summary>
    protected override void OnDestroy()
    {
        (Complete, JComplete, WhenRefreshFrame) = (null, null, null);
        LoadAssetsComplete = LoadAnimComplete = ShownAnimComplete = AssetLoading = AssetLoadingComplete = null;
    }

    public void OnComplete()
    {
        Complete?.Invoke(PlayLoop, animName);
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

    void ReportShown(bool hadTextures)
    {
        if (mTextureLoaded && !isAnimReady)
            isAnimReady = true;
        else if (isAnimReady && hasSendAssetLoading)
            OnAssetLoadingComplete();
        else if (isAnimReady)
            OnAssetLoading();
        if (mTextureLoaded && !hadTextures)
            OnShownAnimComplete();
    }
}
