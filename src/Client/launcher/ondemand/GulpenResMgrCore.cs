using System.Collections.Concurrent;
using System.Text.Json;
using Engine;

namespace Game;

/// <summary>
/// Fetches files that aren't part of the content's version, each when somebody asks for it, the most urgent first. It belongs to
/// the main thread; only the bytes come in the background.
/// </summary>
[NotReplaceable]
public sealed partial class GulpenResMgrCore
{
    public const uint InvalidFileId = uint.MaxValue;
    public const ulong InvalidTaskId = ulong.MaxValue;

    readonly IGulpenCallBack callback;
    readonly string service;
    readonly ShowCurrentFileListType showFileList;
    readonly Downloader downloader;
    readonly OrcavelSpeedCounter speedCounter = new();
    readonly CancellationTokenSource end = new();
    readonly ConcurrentQueue<Action> results = new();
    readonly OrderedDictionary<ulong, FileTask> tasks = [];

    /// <summary>Those on their way, each once: two tasks may be for the same one.</summary>
    readonly Dictionary<uint, CancellationTokenSource> fetched = [];

    /// <summary>The files that are here, and what the service has now, with their MD5 digests.</summary>
    readonly Dictionary<uint, string> ready = [];

    KeyValuePair<string, FileEntry>[] files = [];
    ulong lastTask;
    int maxTasks;
    bool paused;

    /// <summary>Asks the service which files it has.</summary>
    public GulpenResMgrCore(GulpenConfig config, IGulpenCallBack callback)
    {
        (this.callback, maxTasks, showFileList) = (callback, (int)config.maxDownTask, config.showFileList);
        service = UpdateServices.UrlOf(config.gulpenServerUrl) + "/ondemand";
        downloader = new Downloader { MaxSpeed = config.maxDownloadSpeed };
        speedCounter.StartSpeedCounter();
        Task.Run(ReadFiles);
    }

    public void UnInitResManager() => end.Cancel();

    /// <summary>Tells what has ended since the last frame, and begins what may begin.</summary>
    public void Update()
    {
        speedCounter.SetSize(unchecked((uint)downloader.Received));
        speedCounter.SpeedCounter(Clock.UnscaledFrameTime);
        while (!end.IsCancellationRequested && results.TryDequeue(out var tell))
            tell();
        if (tasks.Count == 0)
            return;
        TellProgress();
        if (!paused)
            StartMostUrgent();
    }

    public uint GetFileId(string filePath)
    {
        int index = Array.FindIndex(files, file => file.Key == filePath);
        return index < 0 ? InvalidFileId : (uint)index;
    }

    /// <summary>It is here, and what the service has now.</summary>
    public bool IsFileReady(uint fileId) => ready.ContainsKey(fileId);

    /// <summary>How many bytes are fetched for it.</summary>
    public uint GetFileSizeCompressed(uint fileId) => fileId < files.Length ? (uint)files[fileId].Value.Size : 0;

    /// <returns>Empty for a file that isn't here.</returns>
    public string GetFileMd5(uint fileId) => ready.GetValueOrDefault(fileId, "");

    /// <param name="forceDownload">Fetch it even if it is here.</param>
    /// <returns><see cref="InvalidTaskId"/> for a file that there isn't, or that may not be put here.</returns>
    public ulong DownloadFile(uint fileId, bool forceDownload, uint priority) =>
        Add(fileId, forceDownload, priority, batch: null)?.Id ?? InvalidTaskId;

    // Those below take batches too. What has come of a file is kept, and goes on from there.

    /// <summary>Nobody hears of it any more.</summary>
    public bool RemoveTask(ulong taskId) => Change(taskId, task =>
    {
        tasks.Remove(task.Id);
        Halt(task);
    });

    public bool SetTaskPriority(ulong taskId, uint priority) => Change(taskId, task => task.Priority = priority);

    public bool PauseTask(ulong taskId) => Change(taskId, task =>
    {
        task.Paused = true;
        Halt(task);
    });

    public bool ResumeTask(ulong taskId) => Change(taskId, static task => task.Paused = false);

    // All tasks together.

    public void PauseDownload()
    {
        paused = true;
        foreach (var halt in fetched.Values)
            halt.Cancel();
    }

    public void ResumeDownload() => paused = false;

    /// <param name="maxSpeed">Bytes a second.</param>
    public void SetDLMaxSpeed(long maxSpeed) => downloader.MaxSpeed = maxSpeed;

    public void SetDLMaxTask(int maxTask) => maxTasks = maxTask;

    /// <summary>Bytes a second.</summary>
    public double GetCurrentSpeed() => speedCounter.GetSpeed();

    /// <returns>None for what has come, was removed or never was.</returns>
    public DownloadInfo? GetDownloadTaskInfo(ulong taskId)
    {
        if (!tasks.TryGetValue(taskId, out var task))
            return null;
        var (size, now) = ((ulong)files[task.File].Value.Size, (ulong)Interlocked.Read(ref task.Now));
        return new DownloadInfo(size - now, now, size);
    }

    void TellProgress()
    {
        // Whoever is told may begin another one.
        for (int i = 0; i < tasks.Count; i++)
            TellProgress(tasks.GetAt(i).Value);
    }

    void TellProgress(FileTask task)
    {
        long now = Interlocked.Read(ref task.Now);
        if (now == task.Told)
            return;
        long more = now - task.Told;
        task.Told = now;
        if (task.Batch is not { } batch)
            callback.OnDownloadProgress(task.Id, (ulong)now, (ulong)files[task.File].Value.Size);
        else
            callback.OnDownloadBatchProgress(batch.Id, (ulong)(batch.Now += more), (ulong)batch.Total);
    }

    void StartMostUrgent()
    {
        while (fetched.Count < maxTasks && FindMostUrgent() is { } next)
            Start(next);
    }

    /// <summary>Of equal ones the oldest.</summary>
    FileTask? FindMostUrgent()
    {
        FileTask? best = null;
        foreach (var (_, task) in tasks)
        {
            if (!task.Paused && !fetched.ContainsKey(task.File) && (best == null || task.Priority > best.Priority))
                best = task;
        }
        return best;
    }

    void Start(FileTask task)
    {
        var halt = fetched[task.File] = new CancellationTokenSource();
        Task.Run(() => Fetch(task, halt.Token));
    }

    void Halt(FileTask task)
    {
        if (fetched.TryGetValue(task.File, out var halt))
            halt.Cancel();
    }

    FileTask? Add(uint file, bool again, uint priority, Batch? batch)
    {
        if (file >= files.Length || PlaceOf(files[file].Key) is not { } place)
            return null;
        var task = new FileTask(++lastTask, file, place) { Again = again, Priority = priority, Batch = batch };
        tasks[task.Id] = task;
        return task;
    }

    bool Change(ulong taskId, Action<FileTask> change)
    {
        FileTask[] meant = [.. tasks.Values.Where(task => task.Id == taskId || task.Batch?.Id == taskId)];
        foreach (var task in meant)
            change(task);
        return meant.Length > 0;
    }

    /// <summary>Nothing is put outside the folder, or in place of a file of the player's own.</summary>
    static string? PlaceOf(string name)
    {
        string? place = Folders.Inside(Folders.Persistent, name);
        return File.Exists(place) && !DownloadRecord.Has(name) ? null : place;
    }

    /// <summary>One whose note is older than itself is asked for again: nothing comes, but it is noted.</summary>
    /// <returns>Its MD5 digest; none if it isn't here.</returns>
    static string? FindHere(KeyValuePair<string, FileEntry> file)
    {
        var (name, announced) = file;
        if (Folders.Inside(Folders.Persistent, name) is not { } place || !Downloader.Matches(place, announced))
            return null;

        // If the list of downloads was lost, it would count as the player's own.
        if (!DownloadRecord.Has(name))
            DownloadRecord.Note(name, announced.Sha256);
        return DownloadRecord.Matches(name, place) ? Md5Of(place) : null;
    }

    static string Md5Of(string place) => PanelFiles.DigestOf(File.ReadAllBytes(place));

    async Task ReadFiles()
    {
        try
        {
            var list = JsonSerializer.Deserialize<FileList>(await downloader.Read(service, end.Token), Json.Options);
            KeyValuePair<string, FileEntry>[] offered = [.. list?.Files ?? []];

            // Reading them all takes too long for a frame.
            var here = new Dictionary<uint, string>();
            for (uint file = 0; file < offered.Length; file++)
            {
                if (FindHere(offered[file]) is { } md5)
                    here[file] = md5;
                uint now = file + 1;
                results.Enqueue(() => callback.OnInitProgress(GulpenInitStage.PIS_UpdateFileList, now, (uint)offered.Length));
            }
            (string, GulpenFileListStatus)[] listed = [.. List(offered, here)];
            results.Enqueue(() =>
            {
                files = offered;
                foreach (var (file, md5) in here)
                    ready[file] = md5;
                foreach (var (name, status) in listed)
                    callback.OnGulpenFileListItem(name, status);
                callback.OnInitReturn(isSuccess: true, errorCode: 0);
            });
        }
        catch (Exception e)
        {
            results.Enqueue(() => callback.OnInitReturn(isSuccess: false, Explain(e)));
        }
    }

    /// <summary>What has become of each file, if somebody wants to know.</summary>
    IEnumerable<(string Name, GulpenFileListStatus Status)> List(KeyValuePair<string, FileEntry>[] offered, Dictionary<uint, string> here)
    {
        if (showFileList == ShowCurrentFileListType.Gulpen_ShowCurrentFileList_None)
            yield break;

        // All that was fetched is noted together, also what belongs to the content.
        foreach (string gone in DownloadRecord.Names.Except(offered.Select(static file => file.Key)).Except(InstalledFiles.ReadList().Files.Keys))
            yield return (gone, GulpenFileListStatus.Gulpen_FileListStatus_Delete);
        if (showFileList != ShowCurrentFileListType.Gulpen_ShowCurrentFileList_ALL)
            yield break;
        for (uint file = 0; file < offered.Length; file++)
        {
            string name = offered[file].Key;
            yield return (name, here.ContainsKey(file) ? GulpenFileListStatus.Gulpen_FileListStatus_Normal
                : DownloadRecord.Has(name) ? GulpenFileListStatus.Gulpen_FileListStatus_Update : GulpenFileListStatus.Gulpen_FileListStatus_Add);
        }
    }

    async Task Fetch(FileTask task, CancellationToken halt)
    {
        using var stop = CancellationTokenSource.CreateLinkedTokenSource(end.Token, halt);
        var (name, announced) = files[task.File];
        uint error = 0;
        string md5 = "";
        try
        {
            // A new one is noted before it is there, too: unnoted it would count as the player's own, and never be replaced.
            if (!DownloadRecord.Has(name))
                DownloadRecord.Note(name, announced.Sha256);
            await downloader.Fetch(
                UpdateServices.UrlOf(service, name), task.Place, announced, stop.Token,
                now => Interlocked.Exchange(ref task.Now, now), task.Again);
            DownloadRecord.Note(name, announced.Sha256);
            md5 = Md5Of(task.Place);
        }
        catch (Exception e)
        {
            error = Explain(e);
        }
        results.Enqueue(() =>
        {
            fetched.Remove(task.File);
            if (error == 0)
                ready[task.File] = md5;
            else if (halt.IsCancellationRequested)
                return;
            if (!tasks.Remove(task.Id))
                return;
            TellProgress(task);
            if (task.Batch == null)
                callback.OnDownloadReturn(task.Id, task.File, error == 0, error);
            else
                EndFile(task.Batch, task.File, error);
        });
    }

    static uint Explain(Exception e)
    {
        if (e is not OperationCanceledException)
            Log.Error($"An on-demand download failed: {e.Message}");
        return (e as UpdateException)?.Code ?? OOVRMobileErrorCodeCheck.SystemCode(e.HResult);
    }

    sealed class FileTask(ulong id, uint file, string place)
    {
        /// <summary>Bytes that are here; the background counts them.</summary>
        public long Now;

        public ulong Id { get; } = id;

        public uint File { get; } = file;

        public string Place { get; } = place;

        public Batch? Batch { get; init; }

        public bool Again { get; init; }

        public uint Priority { get; set; }

        public bool Paused { get; set; }

        /// <summary>Bytes that somebody was told of.</summary>
        public long Told { get; set; }
    }
}

/// <summary>How much of a file is still to come, how much is here, and how much it is, in bytes.</summary>
public readonly record struct DownloadInfo(ulong needDownloadSize, ulong downloadSize, ulong fileSize);
