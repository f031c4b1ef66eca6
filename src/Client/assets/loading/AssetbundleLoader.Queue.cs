/*
 * Queues asynchronous requests and completes them one after another in a coroutine. The
 * LoadResourceAsync overloads put the callback and its values into a pooled task, which Queue
 * passes to TaskContainer if the key is known. OnTaskLoading takes the head of the queue, and
 * Serve opens its bundle, loads the asset or scene and calls the callback through Finish.
 * PrepareNext starts the work for the following requests early. It shares the opening dictionary
 * with Serve, which moves a bundle from there to _assetBundleItemDic when it is first used.
 */
using System.Collections;
using Engine;
using Engine.Assets;
using Engine.Scenes;

namespace Game;

public abstract partial class AssetbundleLoader
{
    /// <summary>
    /// The bundles that queued requests need. Those that can't be opened stay here until the queue is empty, so that they are
    /// tried only once.
    /// </summary>
    readonly Dictionary<string, Loading<Bundle>> opening = [];

    /// <summary>
    /// SetTaskContainer must run before the first request. SetResModule takes care of that.
    /// </summary>
    public ITaskContainer TaskContainer { get; protected set; } = null!;

    /// <summary>Whether the callback is called with null for an unknown key.</summary>
    protected virtual bool AnswersUnknownKeys => true;

    /// <summary>Whether to handle at most one request per frame.</summary>
    protected virtual bool RestsAfterEach => false;

    public virtual void SetTaskContainer() => TaskContainer = new DefaultTaskContainer();

    /// <summary>
    /// A cancelled request stays in the queue until it reaches the head, where it is dropped
    /// without a callback. One that is already being served still completes.
    /// </summary>
    public virtual void CancelLoading(object identifiedKeyOrBatchID) => TaskContainer.DeTask(identifiedKeyOrBatchID);

    /// <summary>Cancels all requests from before the current second.</summary>
    public virtual void CancelLoading() => TaskContainer.DeTask(time: (float)Clock.RealTime);

    /// <summary>
    /// Overloads without a batch id leave the caller only the key or the time to cancel by.
    /// </summary>
    public virtual bool LoadResourceAsync<T>(string key, Action<T?>? callback, int priority, int refCount) where T : class =>
        LoadResourceAsync(key, out _, callback, priority, refCount);

    public virtual bool LoadResourceAsync<T, T1>(
        string key, Action<T?, T1>? callback, T1 param1, int priority, int refCount) where T : class =>
        LoadResourceAsync(key, out _, callback, param1, priority, refCount);

    public virtual bool LoadResourceAsync<T, T1, T2>(
        string key, Action<T?, T1, T2>? callback, T1 param1, T2 param2, int priority, int refCount) where T : class =>
        LoadResourceAsync(key, out _, callback, param1, param2, priority, refCount);

    public virtual bool LoadResourceAsync<T, T1, T2, T3>(
        string key, Action<T?, T1, T2, T3>? callback, T1 param1, T2 param2, T3 param3, int priority, int refCount)
        where T : class =>
        LoadResourceAsync(key, out _, callback, param1, param2, param3, priority, refCount);

    /// <summary>
    /// Returns whether the request was queued. The batch id can be passed to CancelLoading, and is
    /// 0 if the request wasn't queued.
    /// </summary>
    public virtual bool LoadResourceAsync<T>(
        string key, out uint batchID, Action<T?>? callback, int priority, int refCount) where T : class
    {
        var task = ObjectPool<ABTask<T>>.New();
        task.Callback = callback;
        return Queue(task, key, priority, refCount, out batchID);
    }

    public virtual bool LoadResourceAsync<T, T1>(
        string key, out uint batchID, Action<T?, T1>? callback, T1 param1, int priority, int refCount) where T : class
    {
        var task = ObjectPool<ABTask<T, T1>>.New();
        (task.Callback, task.param1) = (callback, param1);
        return Queue(task, key, priority, refCount, out batchID);
    }

    public virtual bool LoadResourceAsync<T, T1, T2>(
        string key, out uint batchID, Action<T?, T1, T2>? callback, T1 param1, T2 param2, int priority, int refCount)
        where T : class
    {
        var task = ObjectPool<ABTask<T, T1, T2>>.New();
        (task.Callback, task.param1, task.param2) = (callback, param1, param2);
        return Queue(task, key, priority, refCount, out batchID);
    }

    public virtual bool LoadResourceAsync<T, T1, T2, T3>(
        string key, out uint batchID, Action<T?, T1, T2, T3>? callback, T1 param1, T2 param2, T3 param3, int priority,
        int refCount) where T : class
    {
        var task = ObjectPool<ABTask<T, T1, T2, T3>>.New();
        (task.Callback, task.param1, task.param2, task.param3) = (callback, param1, param2, param3);
        return Queue(task, key, priority, refCount, out batchID);
    }

    /// <summary>
    /// Never ends by itself. Whatever runs it must finish each yielded enumerator or loading
    /// operation before resuming, or the head would be removed while it is being served.
    /// </summary>
    public virtual IEnumerator OnTaskLoading()
    {
        while (true)
        {
            if (TaskContainer.TaskQueue.Count == 0)
            {
                // With no requests left, no opened bundle is still awaited. This also forgets
                // failed attempts, so a later request tries those bundles again.
                CloseUnused();
                yield return null;
                continue;
            }
            PrepareNext();
            // The head stays in the queue while it is served, since WhenTaskOver removes whatever
            // is at index 0. New tasks may therefore only be added behind it.
            if (!TaskContainer.CheckCancelTask())
                yield return Serve(TaskContainer.TaskQueue[0]);
            TaskContainer.WhenTaskOver();
            if (RestsAfterEach)
                yield return null;
        }
    }

    /// <summary>Requests are completed in order. Meanwhile, the assets of the next requests are loaded.</summary>
    void PrepareNext()
    {
        const int ahead = 8;
        // Covers the head and the 8 tasks behind it, 9 at most. It runs again before each request,
        // so repeated calls for the same bundle must be cheap, which Open ensures.
        foreach (var task in TaskContainer.TaskQueue.Take(..(1 + ahead)))
        {
            if (RM.FindResourceItem(task.IdentifiedKey) is not { } entry)
                continue;
            var bundle = _assetBundleItemDic.TryGetValue(entry.AssetBundle, out var item)
                ? item.assetBundle
                : Open(entry.AssetBundle).Result;
            // The result is ignored here, as ServeAsset asks the bundle for the asset again when
            // its turn comes. Scenes are left to ServeScene.
            if (bundle is { HasScenes: false })
                bundle.LoadAsync(entry.AssetName);
        }
    }

    Loading<Bundle> Open(string name)
    {
        // One entry per name lets PrepareNext and Serve share the same attempt instead of opening
        // the file twice.
        if (!opening.TryGetValue(name, out var running))
            opening.Add(name, running = new Loading<Bundle>(() => OpenBundle(name), static bundle => bundle));
        return running;
    }

    /// <summary>Closes unused bundles: their requests were cancelled, or a synchronous request has opened its own copy.</summary>
    void CloseUnused()
    {
        foreach (var (name, running) in opening)
        {
            // A bundle that is still being opened can't be closed yet, so it waits for a later
            // pass.
            if (!running.Done)
                continue;
            running.Result?.Unload(withAssets: true);
            // A Dictionary allows removal during enumeration, though not adding.
            opening.Remove(name);
        }
    }

    bool Queue(LoadTask task, string key, int priority, int refCount, out uint batchID)
    {
        batchID = 0;
        if (Find(key) == null)
        {
            // The callback runs at once, before LoadResourceAsync returns to its caller.
            if (AnswersUnknownKeys)
                Finish(task, asset: null);
            // This task never enters the queue, so WhenTaskOver won't return it to the pool.
            ObjectPool.Push(task);
            return false;
        }
        (task.IdentifiedKey, task.Status) = (KeyOf(key), TaskStatus.PENDING);
        (task.Priority, task.RefCount, task.CreataTime) = (priority, refCount, (int)Clock.RealTime);
        // The fields above must be set first: EnTask reads the priority, and cancellation compares
        // the creation time in whole seconds.
        batchID = TaskContainer.EnTask(task);
        return true;
    }

    IEnumerator Serve(ITask task)
    {
        var entry = RM.FindResourceItem(task.IdentifiedKey)!;
        string address = $"{ResourceModuleConfig.DownloadPath}/{entry.AssetBundle}";
        if (!_assetBundleItemDic.TryGetValue(entry.AssetBundle, out var item))
        {
            var running = Open(entry.AssetBundle);
            yield return running;

            // Meanwhile, a synchronous request may have opened the bundle, too.
            if (!_assetBundleItemDic.TryGetValue(entry.AssetBundle, out item) && running.Result != null)
            {
                item = Register(entry.AssetBundle, running.Result);
                // The bundle now belongs to its item, and CloseUnused would unload it if it stayed
                // in the dictionary. If a synchronous request was faster, the entry remains, so
                // that CloseUnused closes the spare copy.
                opening.Remove(entry.AssetBundle);
            }
        }
        if (item == null)
        {
            // "This bundle can't be loaded"
            RM.ProfileTool.PrintLog($"当前:{entry.AssetBundle} ,加载失败了 ID:{address}.路径：「{entry.AssetRelPath}」", record: true);
            Finish(task, asset: null);
            yield break;
        }
        // Users are added before the asset loads, so that another user's release in the meantime
        // doesn't unload the bundle. With one user and a request for one more, the count is 2, and
        // a normal release leaves 1.
        item.refCount += task.RefCount;
        yield return item.assetBundle!.HasScenes ? ServeScene(task, entry, item) : ServeAsset(task, entry, item);
        RM.ProfileTool.PrintLog($"当前加载 ID:{address}", record: true); // "Loaded"
    }

    /// <summary>Calls the callback in each frame with the running operation, and again when the scene is loaded.</summary>
    static IEnumerator ServeScene(ITask task, ResourceItem entry, AssetBundleItem item)
    {
        string name = Path.GetFileNameWithoutExtension(entry.AssetName);
        var load = SceneLoader.Load(name, item.assetBundle!.LoadAsync(entry.AssetName));
        // The callback gets the operation instead of an asset, and must cope with several calls. T
        // must be a type the operation can be cast to, or the callback gets null.
        while (!load.Done)
        {
            Finish(task, load);
            yield return null;
        }
        Finish(task, load);
    }

    IEnumerator ServeAsset(ITask task, ResourceItem entry, AssetBundleItem item)
    {
        // "Loading from the bundle"
        RM.ProfileTool.PrintLog($"正在从AB内加载:{entry.AssetName} <- {entry.AssetRelPath}  | AB is NULL ? False", record: true);
        // An asset that is already cached completes the request without waiting. Loaders that
        // don't keep assets find nothing here.
        if (item.ChacheObjects.GetValueOrDefault(entry.AssetName) is { } existing)
        {
            Finish(task, existing);
            yield break;
        }
        var bundle = item.assetBundle!;
        var loading = bundle.LoadAsync(entry.AssetName);
        yield return loading;
        // Meanwhile, the bundle may have been unloaded, and the item reused for another one.
        if (KeepsAssets && loading.Result != null && item.assetBundle == bundle)
            item.ChacheObjects[entry.AssetName] = loading.Result;
        // The callback is also called if the asset couldn't be loaded, with null.
        Finish(task, loading.Result);
    }

    /// <summary>A failing callback must not stop the queue.</summary>
    static void Finish(ITask task, object? asset)
    {
        try
        {
            task.FinishTask(asset);
        }
        catch (Exception e)
        {
            Log.Error($"{e.Message} -- {e}");
        }
    }
}
