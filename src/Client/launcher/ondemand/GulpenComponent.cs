using System.Text.Json;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Keeps a few files current that change more often than the whole content, such as the tables. Their list is one of them.
/// </summary>
[ForScripts]
public sealed class GulpenComponent : Component, IGulpenCallBack
{
    const string ObjectName = "ZephyxGulpenComponent";
    const string FileListName = "gulpenFilelist.json";
    const uint MaxSpeed = 5 << 20;
    const uint MaxTasks = 5;
    const uint Priority = 10;

    readonly HashSet<ulong> updateList = [];
    GulpenResMgrCore? manager;
    Action? initCallback;
    Action? updateCallback;
    string currGulpenVersion = "";
    ulong filelistTaskId;
    bool bGulpenFromLaunch;
    bool inited;
    bool updatingRes;
    bool complete;

    /// <summary>One that survives every scene, made on first use.</summary>
    public static GulpenComponent GetInstance() =>
        Singletons.Find<GulpenComponent>() is { Alive: true } known
            ? known
            : Singletons.Put(new SceneObject(ObjectName) { Persistent = true }.Add<GulpenComponent>());

    /// <param name="ready">Called once the service has answered, or didn't.</param>
    public void Init(Action ready)
    {
        initCallback = ready;
        inited = false;
        manager?.UnInitResManager();
        manager = null;
        if (updatingRes)
        {
            // What it waits for won't come any more.
            updateList.Clear();
            complete = false;
            Finish(fetched: false);
        }
        if (UpdateServices.Current.Length == 0)
            ready();
        else
            manager = new GulpenResMgrCore(new GulpenConfig
            {
                gulpenGameId = VersionInfo.ZephyxGameId, gulpenProductId = VersionInfo.GulpenChannelId, resDir = GetResPath(),
                gulpenServerUrl = UpdateServices.Current, maxDownloadSpeed = MaxSpeed, maxDownTask = MaxTasks,
            }, this);
    }

    /// <summary>Fetches what has changed.</summary>
    /// <param name="callback">Called when that is over, whatever came of it; at once if another check is running.</param>
    /// <param name="fromLaunch">Nobody has read any of the files yet.</param>
    public void StartCheckLatestRes(Action? callback, bool fromLaunch)
    {
        if (!inited || updatingRes)
        {
            callback?.Invoke();
            return;
        }
        (updateCallback, bGulpenFromLaunch, updatingRes, complete, currGulpenVersion) = (callback, fromLaunch, true, true, "");
        filelistTaskId = LoadRes(FileListName);
        if (filelistTaskId == 0)
            InitFileTask();
        else if (filelistTaskId == GulpenResMgrCore.InvalidTaskId)
            Finish(fetched: false);
    }

    /// <summary>The same while the game runs, which then takes the new tables. Does nothing while a check is running.</summary>
    public void StartCheckLatestResBackgroud(Action? callback)
    {
        if (!updatingRes)
            Init(() => StartCheckLatestRes(callback, fromLaunch: false));
    }

    /// <summary>That of the files that are in use.</summary>
    public string GetGulpenVersion() => DBResourceSys.DownloadedVersion;

    /// <summary>Where they are.</summary>
    public string GetResPath() => Folders.Persistent;

    void IGulpenCallBack.OnInitReturn(bool isSuccess, uint errorCode)
    {
        inited = isSuccess;
        Log.Info(isSuccess ? "Gulpen Init success" : $"Gulpen Init failed: {errorCode}");
        initCallback?.Invoke();
    }

    void IGulpenCallBack.OnDownloadReturn(ulong taskId, uint fileid, bool isSuccess, uint errorCode)
    {
        Log.Info(isSuccess ? $"Gulpen download success, taskId: {taskId}" : $"Gulpen download failed, errorcode: {errorCode}");
        CompleteTask(taskId, isSuccess);
    }

    protected override void OnFrame() => manager?.Update();

    protected override void OnDestroy() => manager?.UnInitResManager();

    /// <returns>The download's number, or 0 when the file is here.</returns>
    ulong LoadRes(string name)
    {
        uint file = manager!.GetFileId(name);
        return manager.IsFileReady(file) ? 0 : manager.DownloadFile(file, forceDownload: false, Priority);
    }

    void CompleteTask(ulong taskId, bool success)
    {
        complete &= success;
        if (taskId == filelistTaskId && success)
            InitFileTask();
        else if (taskId == filelistTaskId || (updateList.Remove(taskId) && updateList.Count == 0))
            Finish(fetched: taskId != filelistTaskId);
    }

    void InitFileTask()
    {
        if (ReadList() is not { } list)
        {
            Finish(fetched: false);
            return;
        }
        currGulpenVersion = list.version;
        foreach (string name in list.files)
        {
            ulong task = LoadRes(name);
            if (task == GulpenResMgrCore.InvalidTaskId)
                complete = false;
            else if (task != 0)
                updateList.Add(task);
        }
        if (updateList.Count == 0)
            Finish(fetched: false);
    }

    static GulpenFiles? ReadList()
    {
        try
        {
            if (Json.Read<GulpenFiles>(File.ReadAllText(Path.Combine(Folders.Persistent, FileListName))) is { files: not null } list
                && APPVERSION.Parse(list.version) != null)
                return list;
            Log.Error($"{FileListName} names no files or no version");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or JsonException)
        {
            Log.Error($"{FileListName} can't be read: {e.Message}");
        }
        return null;
    }

    /// <summary>Tables of a version are read only when all of them are here.</summary>
    void Finish(bool fetched)
    {
        if (complete && currGulpenVersion.Length > 0)
            DBResourceSys.DownloadedVersion = currGulpenVersion;
        try
        {
            if (fetched && !bGulpenFromLaunch)
                UseNewTables();
        }
        finally
        {
            // Whatever the new tables are like, the next ones may come.
            updateCallback?.Invoke();
            updatingRes = false;
        }
    }

    static void UseNewTables()
    {
        DBResourceSys.Getinstance().ClearTables();
        LanguageManager.Instance.RefreshLanguage();
        GameEvents.GameDataConfigRefreshed.Raise();
    }

    sealed record GulpenFiles(string[] files, string version);
}
