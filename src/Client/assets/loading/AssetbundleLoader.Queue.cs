using System.Collections;
using Engine;
using Engine.Assets;
using Engine.Scenes;

namespace Game;

public abstract partial class AssetbundleLoader
{
    /// <summary>Bundles that can't be opened; nobody tries again until all requests are answered.</summary>
    readonly HashSet<string> missing = [];

    public ITaskContainer TaskContainer { get; protected set; } = null!;

    /// <summary>Calls back, without an asset, for a key that nobody knows.</summary>
    protected virtual bool AnswersUnknownKeys => true;

    /// <summary>Serves one request a frame at most.</summary>
    protected virtual bool RestsAfterEach => false;

    public virtual void SetTaskContainer() => TaskContainer = new DefaultTaskContainer();

    public virtual void CancelLoading(object identifiedKeyOrBatchID) => TaskContainer.DeTask(identifiedKeyOrBatchID);

    public virtual void CancelLoading() => TaskContainer.DeTask((float)Clock.RealTime);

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

    public virtual IEnumerator OnTaskLoading()
    {
        while (true)
        {
            if (TaskContainer.TaskQueue.Count == 0)
            {
                missing.Clear();
                yield return null;
                continue;
            }
            PrepareNext();
            if (!TaskContainer.CheckCancelTask())
                yield return Serve(TaskContainer.TaskQueue[0]);
            TaskContainer.WhenTaskOver();
            if (RestsAfterEach)
                yield return null;
        }
    }

    /// <summary>Requests are answered in their order, but the next ones are worked on meanwhile.</summary>
    void PrepareNext()
    {
        const int ahead = 8;
        foreach (var task in TaskContainer.TaskQueue.Take(..(1 + ahead)))
        {
            if (RM.FindResourceItem(task.IdentifiedKey) is not { } entry)
                continue;

            // Each figure has a bundle of its own, which is small.
            if (!_assetBundleItemDic.TryGetValue(entry.AssetBundle, out var item) && !missing.Contains(entry.AssetBundle))
            {
                if (OpenBundle(entry.AssetBundle) is { } opened)
                    item = Register(entry.AssetBundle, opened);
                else
                    missing.Add(entry.AssetBundle);
            }
            if (item?.assetBundle is { HasScenes: false } bundle)
                bundle.LoadAsync(entry.AssetName);
        }
    }

    bool Queue(LoadTask task, string key, int priority, int refCount, out uint batchID)
    {
        batchID = 0;
        if (Find(key) == null)
        {
            if (AnswersUnknownKeys)
                Finish(task, null);
            ObjectPool.Push(task);
            return false;
        }
        (task.IdentifiedKey, task.Status) = (KeyOf(key), TaskStatus.PENDING);
        (task.Priority, task.RefCount, task.CreataTime) = (priority, refCount, (int)Clock.RealTime);
        batchID = TaskContainer.EnTask(task);
        return true;
    }

    IEnumerator Serve(ITask task)
    {
        var entry = RM.FindResourceItem(task.IdentifiedKey)!;
        string address = $"{ResourceModuleConfig.DownloadPath}/{entry.AssetBundle}";
        if (!_assetBundleItemDic.TryGetValue(entry.AssetBundle, out var item) && !missing.Contains(entry.AssetBundle))
        {
            var opening = new Loading<Bundle>(() => OpenBundle(entry.AssetBundle), bundle => bundle);
            yield return opening;
            // Somebody who couldn't wait may have loaded it meanwhile.
            if (_assetBundleItemDic.TryGetValue(entry.AssetBundle, out item))
                opening.Result?.Unload(withAssets: false);
            else if (opening.Result != null)
                item = Register(entry.AssetBundle, opening.Result);
        }
        if (item == null)
        {
            RM.ProfileTool.PrintLog($"当前:{entry.AssetBundle} ,加载失败了 ID:{address}.路径：「{entry.AssetRelPath}」", true);
            Finish(task, null);
            yield break;
        }
        item.refCount += task.RefCount;
        yield return item.assetBundle!.HasScenes ? ServeScene(task, entry, item) : ServeAsset(task, entry, item);
        RM.ProfileTool.PrintLog($"当前加载 ID:{address}", true);
    }

    /// <summary>Calls back each frame with the running operation, and once more when it is done.</summary>
    static IEnumerator ServeScene(ITask task, ResourceItem entry, AssetBundleItem item)
    {
        string name = Path.GetFileNameWithoutExtension(entry.AssetName);
        var load = SceneLoader.Load(name, item.assetBundle!.LoadAsync(entry.AssetName));
        while (!load.Done)
        {
            Finish(task, load);
            yield return null;
        }
        Finish(task, load);
    }

    IEnumerator ServeAsset(ITask task, ResourceItem entry, AssetBundleItem item)
    {
        RM.ProfileTool.PrintLog($"正在从AB内加载:{entry.AssetName} <- {entry.AssetRelPath}  | AB is NULL ? False", true);
        if (item.ChacheObjects.GetValueOrDefault(entry.AssetName) is { } known)
        {
            Finish(task, known);
            yield break;
        }
        var bundle = item.assetBundle!;
        var loading = bundle.LoadAsync(entry.AssetName);
        yield return loading;
        // The bundle may have been unloaded meanwhile, and its record be another's.
        if (KeepsAssets && loading.Result != null && item.assetBundle == bundle)
            item.ChacheObjects[entry.AssetName] = loading.Result;
        Finish(task, loading.Result);
    }

    /// <summary>A callback that fails is logged, and the queue goes on.</summary>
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
