namespace Game;

public sealed partial class JAnimRender
{
    /// <summary>The paths of the files that are still loading, to cancel them.</summary>
    readonly HashSet<string> loadingAssets = [];

    List<string> assetsToAdd = [];

    /// <summary>How many animation descriptions and builds (the images of a figure) are still loading.</summary>
    int loadingAssetsCount;

    /// <summary>Whether an animation file is loading. <see cref="UpdatePlay"/> continues when nothing is loading any more.</summary>
    bool isFileLoading;

    /// <summary>Whether to load in the background instead of blocking the frame.</summary>
    public bool BLoadAsync = true;

    public bool IsAsyncLoading => loadingAssetsCount > 0 || isFileLoading;

    /// <summary>False as soon as assets are added, although they only begin to load in the next frame.</summary>
    public bool IsAsyncLoaded => assetsToAdd.Count == 0 && !IsAsyncLoading;

    /// <summary>Whether everything has loaded and is visible.</summary>
    public bool IsAsyncShown => mTextureLoaded && IsAsyncLoaded;

    /// <summary>Whether the figure isn't complete yet, but will be once its files have loaded.</summary>
    public bool IsWaitingForFiles => !mTextureLoaded && (IsAsyncLoading || playAnim != null && playBuild != null);

    public void ReloadAssetsList()
    {
        CancelLoads();
        assetsToAdd.Clear();
        assetsToAdd.AddRange(assets);
        LoadAssetsSync();
    }

    /// <summary>Loads the added assets, in the background if <see cref="BLoadAsync"/> is set.</summary>
    public void LoadAssetsSync()
    {
        if (assetsToAdd.Count == 0 || Object is not { Alive: true })
            return;
        var names = assetsToAdd;
        assetsToAdd = [];
        if (BLoadAsync)
            BeginLoading(names);
        else
            LoadNow(names);
    }

    void LoadNow(List<string> names)
    {
        foreach (string name in names)
        {
            if (!animFiles.ContainsKey(name) && JAnimLoader.GetAnimDesc(name) is { } description)
                Index(name, description);
            if (JAnimLoader.GetBuild(name) is { } build)
                Store(build);
        }
        LoadAssetsSuccess();
    }

    void BeginLoading(List<string> names)
    {
        loadingAssetsCount += 2 * names.Count;
        for (int i = names.Count - 1; i >= 0; i--)
        {
            string name = names[i];
            if (animFiles.ContainsKey(name))
                AssetArrived(path: "");
            else if (JAnimLoader.GetAnimDescAsync(name, DescriptionRead, out string path) != null)
                DescriptionRead(name, path: "", length: 0);
            else
                loadingAssets.Add(path);
            if (JAnimLoader.GetBuildAsync(name, BuildRead, out string buildPath) != null)
                BuildRead(name, path: "", length: 0);
            else
                loadingAssets.Add(buildPath);
        }
    }

    void DescriptionRead(string name, string path, int length)
    {
        if (JAnimLoader.TryGetAnimDesc(name) == null && length > 0)
            JAnimLoader.GetAnimDescAsyncCallback(name, path, length);
        if (JAnimLoader.TryGetAnimDesc(name) is { } description)
            Index(name, description);
        AssetArrived(JAnimLoader.AnimPath(name));
    }

    void BuildRead(string name, string path, int length)
    {
        if (JAnimLoader.TryGetBuild(name) == null && length > 0)
            JAnimLoader.GetBuildAsyncCallback(name, path, length);
        if (JAnimLoader.TryGetBuild(name) is { } build)
            Store(build);
        AssetArrived(JAnimLoader.BuildPath(name));
    }

    void AssetArrived(string path)
    {
        loadingAssets.Remove(path);
        if (--loadingAssetsCount == 0)
            LoadAssetsSuccess();
    }

    void LoadAssetsSuccess()
    {
        OnLoadAssetsComplete();
        if (animFiles.Count == 0 && builds.Count == 0)
            UsePlaceholder();
        if (playAnyAnimation)
            UseAnyBuild();
        UpdateBuild();
        UpdateBank();
        UpdateSymbols();
    }

    void UsePlaceholder()
    {
        if (JAnimLoader.defAnimDesc is { } description)
            Index(JAnimLoader.DEFAULT_ANIM_NAME, description);
        if (JAnimLoader.defBuild is { } build)
            Store(build);
        BuildName = JAnimLoader.DEFAULT_ANIM_NAME;
        playAnyAnimation = true;
    }

    void Index(string name, JAnimsDesc description)
    {
        foreach (var anim in description.mAnims)
        {
            if (!animFilesByName.TryGetValue(anim.mName, out var files))
                animFilesByName[anim.mName] = files = JAnimLoader.PopAnimDescLst();
            if (!files.Contains(anim))
                files.Add(anim);
        }
        animFiles[name] = description;
        banks.Add(description.mRootSymbol);
    }

    void Store(JBuild build)
    {
        builds[build.mName] = build;
        buildsByHash[UtilHash.Hash(build.mName)] = build;
    }

    void CancelLoads()
    {
        foreach (string path in loadingAssets)
            BytesReader.CancelLoad(path, this);
        loadingAssets.Clear();
        loadingAssetsCount = 0;
        isFileLoading = false;
        requestedFile = "";
    }
}
