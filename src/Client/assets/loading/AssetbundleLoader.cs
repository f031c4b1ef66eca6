using Engine;
using Engine.Assets;

namespace Game;

/// <summary>
/// What all loaders have in common: a table of the bundles in use, each with its users counted, and a queue of requests
/// that are served in the order of their coming.
/// </summary>
public abstract partial class AssetbundleLoader : IAssetbundleLoader, IReset
{
    const int PooledItems = 100;

    protected Dictionary<string, AssetBundleItem> _assetBundleItemDic = [];
    protected IPool<AssetBundleItem> _assetBundleItemPool = null!;

    public ResModuleBase RM { get; set; } = null!;

    /// <summary>Keeps loaded assets by name, so that their bundle isn't asked again.</summary>
    protected virtual bool KeepsAssets => true;

    public virtual IAssetbundleLoader SetResModule(ResModuleBase module)
    {
        RM = module;
        SetTaskContainer();
        return this;
    }

    public virtual void InitData()
    {
        Reset();
        _assetBundleItemDic = [];
        _assetBundleItemPool = RM.FetchPool<AssetBundleItem>(PooledItems);
    }

    /// <summary>Forgets the bundles without unloading them.</summary>
    public virtual void Reset() => _assetBundleItemDic.Clear();

    /// <summary>Adds users to a bundle and loads it if it isn't; none, with a line in the log, when it can't be.</summary>
    public AssetBundleItem? LoadAssetBundleItem(ResourceItem entry, int refCount)
    {
        if (!_assetBundleItemDic.TryGetValue(entry.AssetBundle, out var item))
        {
            if (OpenBundle(entry.AssetBundle) is not { } bundle)
                return null;
            item = Register(entry.AssetBundle, bundle);
        }
        item.refCount += refCount;
        return item;
    }

    public virtual T? LoadResource<T>(string key, int refCount) where T : class
    {
        if (Find(key) is not { } entry || LoadAssetBundleItem(entry, refCount) is not { } item)
            return null;
        object? asset = item.ChacheObjects.GetValueOrDefault(entry.AssetName) ?? item.assetBundle!.Load(entry.AssetName);
        if (asset == null)
            return null;
        if (KeepsAssets)
            item.ChacheObjects[entry.AssetName] = asset;
        UtilFunc.RestoreMaterial(asset);
        return asset as T;
    }

    public virtual T? LoadResourceWithoutCache<T>(string key, out Bundle? bundle) where T : class
    {
        bundle = null;
        if (Find(key) is not { } entry)
            return null;
        bundle = OpenBundle(entry.AssetBundle);
        object? asset = bundle?.Load(entry.AssetName);
        UtilFunc.RestoreMaterial(asset);
        return asset as T;
    }

    public virtual void UnLoadAssetBundleWithResourceItem(string key, bool force)
    {
        if (RM.FindResourceItem(KeyOf(key)) is not { } entry
            || !_assetBundleItemDic.TryGetValue(entry.AssetBundle, out var item))
            return;
        if (!Release(item, force))
            item.ChacheObjects.Remove(entry.AssetName);
    }

    public virtual void UnLoadAssetBundle(string bundleName, bool force)
    {
        if (_assetBundleItemDic.TryGetValue(bundleName, out var item))
            Release(item, force);
    }

    public virtual void UnLoadAllAssetBundle()
    {
        foreach (var item in _assetBundleItemDic.Values.ToArray())
        {
            if (!StaysLoaded(item.AssetBundlePackage))
                Release(item, force: true);
        }
    }

    /// <summary>The form in which the mapping holds a key.</summary>
    protected virtual string KeyOf(string key) => key;

    /// <summary>Whether a bundle outlives the levels.</summary>
    protected virtual bool StaysLoaded(string bundleName) => bundleName.Contains("common");

    /// <summary>Runs on any thread. None, with a line in the log, when there is no sound bundle of that name.</summary>
    protected virtual Bundle? OpenBundle(string name) => OpenDownloaded(name);

    /// <summary>None when there is none; only what the update has noted is used.</summary>
    protected static Bundle? OpenDownloaded(string name)
    {
        string? path = Folders.Inside(ResourceModuleConfig.DownloadRoot, name);
        return File.Exists(path) && DownloadRecord.Matches(name, path) ? Bundle.Open(path) : null;
    }

    /// <summary>Unlike the lookup of the module, it says nothing about unknown keys.</summary>
    ResourceItem? Find(string key) => RM.DataMapping?._assetItemDic.GetValueOrDefault(KeyOf(key));

    AssetBundleItem Register(string name, Bundle bundle)
    {
        var item = _assetBundleItemPool.Fetch();
        (item.AssetBundlePackage, item.assetBundle) = (name, bundle);
        _assetBundleItemDic[name] = item;
        return item;
    }

    /// <summary>Takes one user away.</summary>
    /// <returns>Whether the bundle was unloaded.</returns>
    bool Release(AssetBundleItem item, bool force)
    {
        item.refCount--;
        if (item.refCount >= 1 && !force)
            return false;
        item.assetBundle?.Unload(withAssets: force);
        _assetBundleItemDic.Remove(item.AssetBundlePackage);
        _assetBundleItemPool.Store(item);
        return true;
    }
}
