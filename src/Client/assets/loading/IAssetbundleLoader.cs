using System.Collections;

namespace Game;

/// <summary>Owns the loaded bundles and the queue of loads behind a resource module.</summary>
public interface IAssetbundleLoader : ILoader
{
    IAssetbundleLoader SetResModule(ResModuleBase module);

    void InitData();

    /// <summary>The stepwise task that serves the queue; it never ends.</summary>
    IEnumerator OnTaskLoading();

    /// <param name="identifiedKeyOrBatchID">A key in small letters, or the batch id (a uint) of a request.</param>
    void CancelLoading(object identifiedKeyOrBatchID);

    /// <summary>Cancels what was requested before this second.</summary>
    void CancelLoading();

    /// <summary>Takes a user away from the asset's bundle; the last one, or force, unloads it.</summary>
    /// <param name="force">Ends the loaded assets too.</param>
    void UnLoadAssetBundleWithResourceItem(string key, bool force);

    void UnLoadAssetBundle(string bundleName, bool force);

    /// <summary>Unloads all but those that every level needs.</summary>
    void UnLoadAllAssetBundle();
}
