using Engine.Assets;

namespace Game;

/// <summary>
/// Loads assets by key, synchronously or asynchronously. Asynchronous methods return false for an unknown key, after calling the callback
/// with null.
/// </summary>
public interface ILoader
{
    /// <summary>Caches nothing. The caller must unload the bundle.</summary>
    T? LoadResourceWithoutCache<T>(string key, out Bundle? bundle) where T : class;

    /// <param name="refCount">The number of users to add to the asset's bundle.</param>
    T? LoadResource<T>(string key, int refCount) where T : class;

    bool LoadResourceAsync<T>(string key, Action<T?>? callback, int priority, int refCount) where T : class;

    bool LoadResourceAsync<T, T1>(
        string key, Action<T?, T1>? callback, T1 param1, int priority, int refCount) where T : class;

    bool LoadResourceAsync<T, T1, T2>(
        string key, Action<T?, T1, T2>? callback, T1 param1, T2 param2, int priority, int refCount) where T : class;

    bool LoadResourceAsync<T, T1, T2, T3>(
        string key, Action<T?, T1, T2, T3>? callback, T1 param1, T2 param2, T3 param3, int priority, int refCount)
        where T : class;

    /// <param name="batchID">For cancelling this request.</param>
    bool LoadResourceAsync<T>(string key, out uint batchID, Action<T?>? callback, int priority, int refCount) where T : class;

    bool LoadResourceAsync<T, T1>(
        string key, out uint batchID, Action<T?, T1>? callback, T1 param1, int priority, int refCount) where T : class;

    bool LoadResourceAsync<T, T1, T2>(
        string key, out uint batchID, Action<T?, T1, T2>? callback, T1 param1, T2 param2, int priority, int refCount)
        where T : class;

    bool LoadResourceAsync<T, T1, T2, T3>(
        string key, out uint batchID, Action<T?, T1, T2, T3>? callback, T1 param1, T2 param2, T3 param3, int priority,
        int refCount) where T : class;
}
