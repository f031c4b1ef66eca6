using System.Collections;

namespace Game;

/// <summary>Loads bundles and assets for an asset module.</summary>
public interface IAssetbundleLoader : ILoader
{
    IAssetbundleLoader SetResModule(ResModuleBase module);

    void InitData();

    /// <summary>The coroutine that handles queued requests. It never ends.</summary>
    IEnumerator OnTaskLoading();

    /// <param name="identifiedKeyOrBatchID">A lowercase key, or the batch id (a uint) of a request.</param>
    void CancelLoading(object identifiedKeyOrBatchID);

    /// <summary>Cancels all requests from before the current second.</summary>
    void CancelLoading();

    /// <summary>Removes one user of the asset's bundle, and unloads it if that was the last one.</summary>
    /// <param name="force">Unload the bundle and its assets even if there are other users.</param>
    void UnLoadAssetBundleWithResourceItem(string key, bool force);

    void UnLoadAssetBundle(string bundleName, bool force);

    /// <summary>Unloads all bundles except those that every level needs.</summary>
    void UnLoadAllAssetBundle();
}
