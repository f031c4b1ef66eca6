namespace Game;

public sealed partial class JAnimRender
{
    /// <summary>What reads are cancelled by.</summary>
    readonly HashSet<string> mLoadingAssets = [];

    List<string> mAssetListAdd = [];
    bool mUpdateAssets;

    /// <summary>Descriptions and builds that are still to come.</summary>
    int mLoadingAssetsCount;

    /// <summary>Whether it loads without holding up the frame.</summary>
    public bool BLoadAsync = true;

    public bool IsAsyncLoading => mLoadingAssetsCount > 0 || mLoadingAnimState == AnimsLoad.Pending;

    public bool IsAsyncLoaded => mLoadingAssetsCount == 0 && (!BLoadAsync || mLoadingAnimState == AnimsLoad.Done);

    /// <summary>It shows its frames with all textures.</summary>
    public bool IsAsyncShown => mTextureLoaded && IsAsyncLoaded;

    /// <summary>It will show a frame with all textures as soon as they are there. Who has no such animation shows none.</summary>
    public bool IsStillToCome => !mTextureLoaded && (IsAsyncLoading || mPlayAnim != null && mPlayBuild != null);

    public void ReloadAssetsList()
    {
        mAssetListAdd.Clear();
        mAssetListAdd.AddRange(mAssetList);
        LoadAssetsSync();
    }

    /// <summary>Begins to load the assets that were added, or loads them at once.</summary>
    public void LoadAssetsSync()
    {
        mUpdateAssets = false;
        if (mAssetListAdd.Count == 0 || Object is not { Alive: true })
            return;
        var names = mAssetListAdd;
        mAssetListAdd = [];
        if (BLoadAsync)
            BeginLoading(names);
        else
            LoadNow(names);
    }

    void LoadNow(List<string> names)
    {
        foreach (string name in names)
        {
            if (!mAnimFileDescList.ContainsKey(name) && JAnimLoader.GetAnimDesc(name) is { } description)
                Index(name, description);
            if (JAnimLoader.GetBuild(name) is { } build)
                Store(build);
        }
        LoadAssetsSuccess();
    }

    void BeginLoading(List<string> names)
    {
        mLoadingAssetsCount += 2 * names.Count;
        for (int i = names.Count - 1; i >= 0; i--)
        {
            string name = names[i];
            if (mAnimFileDescList.ContainsKey(name))
                AssetArrived("");
            else if (JAnimLoader.GetAnimDescAsync(name, DescriptionRead, out string path) != null)
                DescriptionRead(name, "", 0);
            else
                mLoadingAssets.Add(path);
            if (JAnimLoader.GetBuildAsync(name, BuildRead, out string buildPath) != null)
                BuildRead(name, "", 0);
            else
                mLoadingAssets.Add(buildPath);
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
        mLoadingAssets.Remove(path);
        if (--mLoadingAssetsCount == 0)
            LoadAssetsSuccess();
    }

    void LoadAssetsSuccess()
    {
        OnLoadAssetsComplete();
        mNeedUpdateNameList = true;
        if (mAnimFileDescList.Count == 0 && mBuildIndexList.Count == 0)
            UsePlaceholder();
        UpdateBuild();
        UpdateBank();
        UpdateOverrrideBuild();
        UpdateSymbols();
        if (anyWillDo)
            TryAnyAnimation();
    }

    void UsePlaceholder()
    {
        if (JAnimLoader.defAnimDesc is { } description)
            Index(JAnimLoader.DEFAULT_ANIM_NAME, description);
        if (JAnimLoader.defBuild is { } build)
            Store(build);
        BuildName = JAnimLoader.DEFAULT_ANIM_NAME;
        anyWillDo = true;
    }

    void Index(string name, JAnimsDesc description)
    {
        foreach (var anim in description.mAnims)
        {
            if (!mAnimFileIndexList.TryGetValue(anim.mName, out var files))
                mAnimFileIndexList[anim.mName] = files = JAnimLoader.PopAnimDescLst();
            if (!files.Contains(anim))
                files.Add(anim);
        }
        mAnimFileDescList[name] = description;
        mBankList.Add(description.mRootSymbol);
    }

    void Store(JBuild build)
    {
        mBuildIndexList[build.mName] = build;
        mBuildIndexListHash[UtilHash.Hash(build.mName)] = build;
    }

    void CancelLoads()
    {
        mUpdateAssets = false;
        foreach (string path in mLoadingAssets)
            BytesReader.CancelLoad(path, this);
        mLoadingAssets.Clear();
        mLoadingAssetsCount = 0;
        mLoadingAnimState = AnimsLoad.None;
        anyWillDo = false;
    }
}
