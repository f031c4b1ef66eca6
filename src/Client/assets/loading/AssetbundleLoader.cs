using Engine;
using Engine.Assets;

namespace Game;

/// <summary>
/// The base of asset loaders. It counts the users of loaded bundles, and handles asynchronous requests in order.
/// </summary>
public abstract partial class AssetbundleLoader : IAssetbundleLoader, IReset
{
    const int PooledItems = 100;

    protected Dictionary<string, AssetBundleItem> _assetBundleItemDic = [];
    protected IPool<AssetBundleItem> _assetBundleItemPool = null!;

    public ResModuleBase RM { get; set; } = null!;

    /// <summary>Whether to cache loaded assets by name.</summary>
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

    /// <summary>Removes all bundles without unloading them.</summary>
    public virtual void Reset() => _assetBundleItemDic.Clear();

    /// <summary>Loads a bundle if necessary, and adds users to it. Returns null if it can't be loaded.</summary>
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

    /// <summary>Converts a key to the form used in the mapping.</summary>
    protected virtual string KeyOf(string key) => key;

    /// <summary>Whether a bundle stays loaded when the level changes.</summary>
    protected virtual bool StaysLoaded(string bundleName) => bundleName.Contains("common");

    /// <summary>Can run on any thread. Returns null if the bundle is missing or damaged.</summary>
    protected virtual Bundle? OpenBundle(string name) => OpenDownloaded(name);

    /// <summary>Returns null if the file is missing or isn't in the <see cref="DownloadRecord"/>.</summary>
    protected static Bundle? OpenDownloaded(string name)
    {
        string? path = Folders.Inside(ResourceModuleConfig.DownloadRoot, name);
        return File.Exists(path) && DownloadRecord.Matches(name, path) ? Bundle.Open(path) : null;
    }

    /// <summary>Unlike <see cref="ResModuleBase.FindResourceItem"/>, this doesn't log unknown keys.</summary>
    ResourceItem? Find(string key) => RM.DataMapping?._assetItemDic.GetValueOrDefault(KeyOf(key));

    AssetBundleItem Register(string name, Bundle bundle)
    {
        var item = _assetBundleItemPool.Fetch();
        (item.AssetBundlePackage, item.assetBundle) = (name, bundle);
        _assetBundleItemDic[name] = item;
        return item;
    }

    /// <summary>Removes one user of a bundle.</summary>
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
