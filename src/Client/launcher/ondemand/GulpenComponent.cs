using System.Text.Json;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Updates files that change more often than the rest of the content, such as the tables. The list of these files is updated in the same
/// way.
/// </summary>
[ForScripts]
public sealed class GulpenComponent : Component, IGulpenCallBack
{
    const string ObjectName = "ZephyxGulpenComponent";
    const string FileListName = "gulpenFilelist.json";
    const string VersionPreference = "DownloadedTablesVersion";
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
    bool allSucceeded;

    /// <summary>The instance is created on first use, and isn't destroyed with its scene.</summary>
    public static GulpenComponent GetInstance() =>
        Singletons.Find<GulpenComponent>() is { Alive: true } existing
            ? existing
            : Singletons.Put(new SceneObject(ObjectName) { Persistent = true }.Add<GulpenComponent>());

    /// <param name="ready">Called when the service has responded or failed.</param>
    public void Init(Action ready)
    {
        initCallback = ready;
        inited = false;
        manager?.UnInitResManager();
        manager = null;
        if (updatingRes)
        {
            // The downloads of the current check were cancelled, so the check would wait forever.
            updateList.Clear();
            allSucceeded = false;
            Finish(hasNewFiles: false);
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

    /// <summary>Downloads the files that have changed.</summary>
    /// <param name="callback">
    /// Called when the check has ended, even after an error; immediately if the service isn't ready or another check is running.
    /// </param>
    /// <param name="fromLaunch">Whether the game hasn't read any of the files yet.</param>
    public void StartCheckLatestRes(Action? callback, bool fromLaunch)
    {
        if (!inited || updatingRes)
        {
            callback?.Invoke();
            return;
        }
        (updateCallback, bGulpenFromLaunch, updatingRes, allSucceeded, currGulpenVersion) = (callback, fromLaunch, true, true, "");
        filelistTaskId = LoadRes(FileListName);
        if (filelistTaskId == 0)
            InitFileTask();
        else if (filelistTaskId == GulpenResMgrCore.InvalidTaskId)
            Finish(hasNewFiles: false);
    }

    /// <summary>
    /// Like <see cref="StartCheckLatestRes"/>, but for a running game, which then reloads its tables. Does nothing during another check.
    /// </summary>
    public void StartCheckLatestResBackgroud(Action? callback)
    {
        if (!updatingRes)
            Init(() => StartCheckLatestRes(callback, fromLaunch: false));
    }

    /// <summary>The version of the files that are in use.</summary>
    public string GetGulpenVersion() => DBResourceSys.DownloadedVersion;

    /// <summary>The folder with the files.</summary>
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

    /// <summary>Until the service responds, the tables of an earlier start are used.</summary>
    protected override void OnWake() =>
        DBResourceSys.DownloadedVersion = Preferences.GetText(VersionPreference, DBResourceSys.DownloadedVersion);

    protected override void OnFrame() => manager?.Update();

    protected override void OnDestroy() => manager?.UnInitResManager();

    /// <returns>The id of the download, or 0 if the file is up to date.</returns>
    ulong LoadRes(string name)
    {
        uint file = manager!.GetFileId(name);
        return manager.IsFileReady(file) ? 0 : manager.DownloadFile(file, forceDownload: false, Priority);
    }

    void CompleteTask(ulong taskId, bool success)
    {
        allSucceeded &= success;
        if (taskId == filelistTaskId)
        {
            if (success)
                InitFileTask();
            else
                Finish(hasNewFiles: false);
        }
        else if (updateList.Remove(taskId) && updateList.Count == 0)
            Finish(hasNewFiles: true);
    }

    void InitFileTask()
    {
        if (ReadList() is not { } list)
        {
            Finish(hasNewFiles: false);
            return;
        }
        currGulpenVersion = list.version;
        foreach (string name in list.files)
        {
            ulong task = LoadRes(name);
            if (task == GulpenResMgrCore.InvalidTaskId)
                allSucceeded = false;
            else if (task != 0)
                updateList.Add(task);
        }
        if (updateList.Count == 0)
            Finish(hasNewFiles: false);
    }

    static GulpenFiles? ReadList()
    {
        try
        {
            if (Json.Read<GulpenFiles>(File.ReadAllText(Path.Combine(Folders.Persistent, FileListName))) is { files: not null, version: not null } list
                && DBResourceSys.Revision(list.version) != null)
                return list;
            Log.Error($"{FileListName} has no files or no valid version");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or JsonException)
        {
            Log.Error($"{FileListName} can't be read: {e.Message}");
        }
        return null;
    }

    /// <summary>The tables of a new version are only used when all of them were downloaded.</summary>
    void Finish(bool hasNewFiles)
    {
        if (allSucceeded && currGulpenVersion.Length > 0)
            Preferences.Set(VersionPreference, DBResourceSys.DownloadedVersion = currGulpenVersion);
        try
        {
            if (hasNewFiles && !bGulpenFromLaunch)
                ReloadTables();
        }
        finally
        {
            // Even if the new tables or the callback cause errors, the next update must be possible.
            try
            {
                updateCallback?.Invoke();
            }
            finally
            {
                updatingRes = false;
            }
        }
    }

    static void ReloadTables()
    {
        DBResourceSys.Getinstance().ClearTables();
        LanguageManager.Instance.RefreshLanguage();
        GameEvents.GameDataConfigRefreshed.Raise();
    }

    sealed record GulpenFiles(string[] files, string version);
}
