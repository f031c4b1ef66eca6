namespace Game;

public sealed partial class JAnimRender
{
    /// <summary>Whether the figure was ever visible with all its textures.</summary>
    bool wasComplete;

    /// <summary>Whether <see cref="AssetLoading"/> was called, and <see cref="AssetLoadingComplete"/> not yet.</summary>
    bool hasPlaceholder;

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

    /// <summary>A figure that was complete before gets a placeholder while all its textures are missing.</summary>
    void ReportShown(bool hadTextures, bool needsPlaceholder)
    {
        wasComplete |= mTextureLoaded;
        needsPlaceholder &= wasComplete;
        if (needsPlaceholder != hasPlaceholder)
        {
            hasPlaceholder = needsPlaceholder;
            (needsPlaceholder ? AssetLoading : AssetLoadingComplete)?.Invoke();
        }
        if (mTextureLoaded && !hadTextures)
            OnShownAnimComplete();
    }
}
