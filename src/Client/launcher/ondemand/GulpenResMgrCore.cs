using System.Collections.Concurrent;
using System.Text.Json;
using Engine;

namespace Game;

/// <summary>
/// Downloads single files that aren't part of the content's version. Its methods must be called on the main thread; the downloads run in
/// the background.
/// </summary>
[NotReplaceable]
public sealed partial class GulpenResMgrCore
{
    public const uint InvalidFileId = uint.MaxValue;
    public const ulong InvalidTaskId = ulong.MaxValue;

    readonly IGulpenCallBack callback;
    readonly string serviceUrl;
    readonly ShowCurrentFileListType showFileList;
    readonly Downloader downloader;
    readonly OrcavelSpeedCounter speedCounter = new();
    readonly CancellationTokenSource cancellation = new();
    readonly ConcurrentQueue<Action> results = new();
    readonly OrderedDictionary<ulong, FileTask> tasks = [];

    /// <summary>The running downloads by file, to cancel them. Tasks for the same file run one after the other.</summary>
    readonly Dictionary<uint, CancellationTokenSource> activeDownloads = [];

    /// <summary>The MD5 digests of the files that are up to date.</summary>
    readonly Dictionary<uint, string> ready = [];

    KeyValuePair<string, FileEntry>[] files = [];
    ulong lastTaskId;
    int maxTasks;
    bool paused;

    /// <summary>Requests the list of files from the service.</summary>
    public GulpenResMgrCore(GulpenConfig config, IGulpenCallBack callback)
    {
        (this.callback, maxTasks, showFileList) = (callback, (int)config.maxDownTask, config.showFileList);
        serviceUrl = UpdateServices.UrlOf(config.gulpenServerUrl) + "/ondemand";
        downloader = new Downloader { MaxSpeed = config.maxDownloadSpeed };
        speedCounter.StartSpeedCounter();
        Task.Run(LoadFileList);
    }

    public void UnInitResManager() => cancellation.Cancel();

    /// <summary>Reports the results since the last frame, and starts the next downloads.</summary>
    public void Update()
    {
        speedCounter.SetSize(unchecked((uint)downloader.Received));
        speedCounter.SpeedCounter(Clock.UnscaledFrameTime);
        while (!cancellation.IsCancellationRequested && results.TryDequeue(out var report))
            report();
        if (tasks.Count == 0)
            return;
        ReportProgress();
        if (!paused)
            StartDownloads();
    }

    public uint GetFileId(string filePath)
    {
        int index = Array.FindIndex(files, file => file.Key == filePath);
        return index < 0 ? InvalidFileId : (uint)index;
    }

    /// <summary>Whether the file exists and is up to date.</summary>
    public bool IsFileReady(uint fileId) => ready.ContainsKey(fileId);

    /// <summary>The size of the download in bytes.</summary>
    public uint GetFileSizeCompressed(uint fileId) => fileId < files.Length ? (uint)files[fileId].Value.Size : 0;

    /// <returns>Empty if the file isn't up to date.</returns>
    public string GetFileMd5(uint fileId) => ready.GetValueOrDefault(fileId, "");

    /// <param name="forceDownload">Whether to download the file even if it is up to date.</param>
    /// <returns><see cref="InvalidTaskId"/> for an unknown file, or if it would replace one of the player's own files.</returns>
    public ulong DownloadFile(uint fileId, bool forceDownload, uint priority) =>
        Add(fileId, forceDownload, priority, batch: null)?.Id ?? InvalidTaskId;

    // The next methods also take the id of a batch. Interrupted downloads continue where they stopped.

    /// <summary>Removes a task. The callback isn't notified of its result.</summary>
    public bool RemoveTask(ulong taskId) => ForEachTask(taskId, task =>
    {
        tasks.Remove(task.Id);
        CancelDownload(task);
    });

    public bool SetTaskPriority(ulong taskId, uint priority) => ForEachTask(taskId, task => task.Priority = priority);

    public bool PauseTask(ulong taskId) => ForEachTask(taskId, task =>
    {
        task.Paused = true;
        CancelDownload(task);
    });

    public bool ResumeTask(ulong taskId) => ForEachTask(taskId, static task => task.Paused = false);

    // The next methods affect all tasks.

    public void PauseDownload()
    {
        paused = true;
        foreach (var cancel in activeDownloads.Values)
            cancel.Cancel();
    }

    public void ResumeDownload() => paused = false;

    /// <param name="maxSpeed">In bytes per second.</param>
    public void SetDLMaxSpeed(long maxSpeed) => downloader.MaxSpeed = maxSpeed;

    public void SetDLMaxTask(int maxTask) => maxTasks = maxTask;

    /// <summary>In bytes per second.</summary>
    public double GetCurrentSpeed() => speedCounter.GetSpeed();

    /// <returns>Null for finished, removed and unknown tasks.</returns>
    public DownloadInfo? GetDownloadTaskInfo(ulong taskId)
    {
        if (!tasks.TryGetValue(taskId, out var task))
            return null;
        var (size, received) = ((ulong)files[task.File].Value.Size, (ulong)Interlocked.Read(ref task.ReceivedBytes));
        return new DownloadInfo(size - received, received, size);
    }

    void ReportProgress()
    {
        // The callback may add a task, which would break foreach.
        for (int i = 0; i < tasks.Count; i++)
            ReportProgress(tasks.GetAt(i).Value);
    }

    void ReportProgress(FileTask task)
    {
        long received = Interlocked.Read(ref task.ReceivedBytes);
        if (received == task.ReportedBytes)
            return;
        long newBytes = received - task.ReportedBytes;
        task.ReportedBytes = received;
        if (task.Batch is not { } batch)
            callback.OnDownloadProgress(task.Id, (ulong)received, (ulong)files[task.File].Value.Size);
        else
            callback.OnDownloadBatchProgress(batch.Id, (ulong)(batch.ReceivedBytes += newBytes), (ulong)batch.TotalBytes);
    }

    void StartDownloads()
    {
        while (activeDownloads.Count < maxTasks && FindNextTask() is { } next)
            Start(next);
    }

    /// <summary>Of tasks with the same priority, the oldest comes first.</summary>
    FileTask? FindNextTask()
    {
        FileTask? best = null;
        foreach (var (_, task) in tasks)
        {
            if (!task.Paused && !activeDownloads.ContainsKey(task.File) && (best == null || task.Priority > best.Priority))
                best = task;
        }
        return best;
    }

    void Start(FileTask task)
    {
        var cancel = activeDownloads[task.File] = new CancellationTokenSource();
        Task.Run(() => Download(task, cancel.Token));
    }

    void CancelDownload(FileTask task)
    {
        if (activeDownloads.TryGetValue(task.File, out var cancel))
            cancel.Cancel();
    }

    FileTask? Add(uint file, bool force, uint priority, Batch? batch)
    {
        if (file >= files.Length || TargetPath(files[file].Key) is not { } path)
            return null;
        var task = new FileTask(++lastTaskId, file, path) { Force = force, Priority = priority, Batch = batch };
        tasks[task.Id] = task;
        return task;
    }

    bool ForEachTask(ulong taskId, Action<FileTask> action)
    {
        FileTask[] matching = [.. tasks.Values.Where(task => task.Id == taskId || task.Batch?.Id == taskId)];
        foreach (var task in matching)
            action(task);
        return matching.Length > 0;
    }

    /// <summary>The path for a file. Null if it is outside the folder, or belongs to one of the player's own files.</summary>
    static string? TargetPath(string name)
    {
        string? path = Folders.Inside(Folders.Persistent, name);
        return File.Exists(path) && !DownloadRecord.Has(name) ? null : path;
    }

    /// <summary>
    /// If a file is up to date but its recorded hash isn't, the file counts as missing. Downloading it again only updates the record.
    /// </summary>
    /// <returns>The file's MD5 digest, or null if it isn't up to date.</returns>
    static string? DigestIfCurrent(KeyValuePair<string, FileEntry> file)
    {
        var (name, expected) = file;
        if (Folders.Inside(Folders.Persistent, name) is not { } path || !Downloader.Matches(path, expected))
            return null;

        // If the list of downloads was lost, the file would count as one of the player's own.
        if (!DownloadRecord.Has(name))
            DownloadRecord.Add(name, expected.Sha256);
        return DownloadRecord.Matches(name, path) ? Md5Of(path) : null;
    }

    static string Md5Of(string path) => PanelFiles.DigestOf(File.ReadAllBytes(path));

    async Task LoadFileList()
    {
        try
        {
            var list = JsonSerializer.Deserialize<FileList>(await downloader.Read(serviceUrl, cancellation.Token), Json.Options);
            KeyValuePair<string, FileEntry>[] available = [.. list?.Files ?? []];

            // Calculating all digests takes too long for a frame, so this thread does it.
            var upToDate = new Dictionary<uint, string>();
            for (uint file = 0; file < available.Length; file++)
            {
                if (DigestIfCurrent(available[file]) is { } md5)
                    upToDate[file] = md5;
                uint checkedCount = file + 1;
                results.Enqueue(() => callback.OnInitProgress(GulpenInitStage.PIS_UpdateFileList, checkedCount, (uint)available.Length));
            }
            (string, GulpenFileListStatus)[] statuses = [.. GetStatuses(available, upToDate)];
            results.Enqueue(() =>
            {
                files = available;
                foreach (var (file, md5) in upToDate)
                    ready[file] = md5;
                foreach (var (name, status) in statuses)
                    callback.OnGulpenFileListItem(name, status);
                callback.OnInitReturn(isSuccess: true, errorCode: 0);
            });
        }
        catch (Exception e)
        {
            results.Enqueue(() => callback.OnInitReturn(isSuccess: false, ErrorCodeOf(e)));
        }
    }

    /// <summary>The status of each file, if <see cref="GulpenConfig.showFileList"/> requests it.</summary>
    IEnumerable<(string Name, GulpenFileListStatus Status)> GetStatuses(KeyValuePair<string, FileEntry>[] available, Dictionary<uint, string> upToDate)
    {
        if (showFileList == ShowCurrentFileListType.Gulpen_ShowCurrentFileList_None)
            yield break;

        // The list of downloads also contains the files of the content, which other services provide.
        foreach (string removed in DownloadRecord.Names.Except(available.Select(static file => file.Key)).Except(InstalledFiles.ReadList().Files.Keys))
            yield return (removed, GulpenFileListStatus.Gulpen_FileListStatus_Delete);
        if (showFileList != ShowCurrentFileListType.Gulpen_ShowCurrentFileList_ALL)
            yield break;
        for (uint file = 0; file < available.Length; file++)
        {
            string name = available[file].Key;
            yield return (name, upToDate.ContainsKey(file) ? GulpenFileListStatus.Gulpen_FileListStatus_Normal
                : DownloadRecord.Has(name) ? GulpenFileListStatus.Gulpen_FileListStatus_Update : GulpenFileListStatus.Gulpen_FileListStatus_Add);
        }
    }

    async Task Download(FileTask task, CancellationToken cancel)
    {
        using var stop = CancellationTokenSource.CreateLinkedTokenSource(cancellation.Token, cancel);
        var (name, expected) = files[task.File];
        uint error = 0;
        string md5 = "";
        try
        {
            // Record a new file before it exists. After a crash in between, an unrecorded file would count as one of the player's
            // own and never be replaced.
            if (!DownloadRecord.Has(name))
                DownloadRecord.Add(name, expected.Sha256);
            await downloader.Download(
                UpdateServices.UrlOf(serviceUrl, name), task.Path, expected, stop.Token,
                received => Interlocked.Exchange(ref task.ReceivedBytes, received), task.Force);
            DownloadRecord.Add(name, expected.Sha256);
            md5 = Md5Of(task.Path);
        }
        catch (Exception e)
        {
            error = ErrorCodeOf(e);
        }
        results.Enqueue(() =>
        {
            activeDownloads.Remove(task.File);
            if (error == 0)
                ready[task.File] = md5;
            else if (cancel.IsCancellationRequested)
                return;
            if (!tasks.Remove(task.Id))
                return;
            ReportProgress(task);
            if (task.Batch == null)
                callback.OnDownloadReturn(task.Id, task.File, error == 0, error);
            else
                OnFileEnded(task.Batch, task.File, error);
        });
    }

    static uint ErrorCodeOf(Exception e)
    {
        if (e is not OperationCanceledException)
            Log.Error($"An on-demand download failed: {e.Message}");
        return (e as UpdateException)?.Code ?? OOVRMobileErrorCodeCheck.SystemCode(e.HResult);
    }

    sealed class FileTask(ulong id, uint file, string path)
    {
        /// <summary>The number of received bytes, which the download's thread updates.</summary>
        public long ReceivedBytes;

        public ulong Id { get; } = id;

        public uint File { get; } = file;

        public string Path { get; } = path;

        public Batch? Batch { get; init; }

        public bool Force { get; init; }

        public uint Priority { get; set; }

        public bool Paused { get; set; }

        /// <summary>The value of <see cref="ReceivedBytes"/> that was reported last.</summary>
        public long ReportedBytes { get; set; }
    }
}

/// <summary>The remaining, received and total size of a file in bytes.</summary>
public readonly record struct DownloadInfo(ulong needDownloadSize, ulong downloadSize, ulong fileSize);
