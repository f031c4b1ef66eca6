using System.Collections.Concurrent;
using System.Text.Json;
using Engine;

namespace Game;

/// <summary>What is asked of the on-demand downloads.</summary>
public sealed record GulpenConfig
{
    /// <summary>Bytes a second.</summary>
    public long maxDownloadSpeed { get; init; } = 10 << 20;

    public int maxDownTask { get; init; } = 3;

    /// <summary>A host name with its port.</summary>
    public string gulpenServerUrl { get; init; } = "";
}

/// <summary>Hears what came of downloads, while <see cref="GulpenResMgrCore.Update"/> runs.</summary>
public interface IGulpenCallBack
{
    void OnInitReturn(bool isSuccess, uint errorCode);

    void OnDownloadReturn(ulong taskId, uint fileid, bool isSuccess, uint errorCode);
}

/// <summary>
/// Fetches files that aren't part of the content's version, each when somebody asks for it, the most urgent first. It belongs to
/// the main thread; only the bytes come in the background.
/// </summary>
[NotReplaceable]
public sealed class GulpenResMgrCore
{
    public const uint InvalidFileId = uint.MaxValue;
    public const ulong InvalidTaskId = ulong.MaxValue;

    readonly IGulpenCallBack callback;
    readonly GulpenConfig config;
    readonly string service;
    readonly Downloader downloader;
    readonly CancellationTokenSource end = new();
    readonly ConcurrentQueue<Action> results = new();
    readonly OrderedDictionary<ulong, FileTask> tasks = [];
    readonly HashSet<uint> ready = [];
    KeyValuePair<string, FileEntry>[] files = [];
    ulong lastTask;

    /// <summary>Asks the service which files it has.</summary>
    public GulpenResMgrCore(GulpenConfig config, IGulpenCallBack callback)
    {
        (this.config, this.callback) = (config, callback);
        service = UpdateServices.UrlOf(config.gulpenServerUrl) + "/ondemand";
        downloader = new Downloader { MaxSpeed = config.maxDownloadSpeed };
        Task.Run(ReadFiles);
    }

    public void UnInitResManager() => end.Cancel();

    /// <summary>Tells what has ended since the last frame, and begins what may begin.</summary>
    public void Update()
    {
        while (!end.IsCancellationRequested && results.TryDequeue(out var tell))
            tell();
        if (tasks.Count > 0)
            StartMostUrgent();
    }

    public uint GetFileId(string filePath)
    {
        int index = Array.FindIndex(files, file => file.Key == filePath);
        return index < 0 ? InvalidFileId : (uint)index;
    }

    /// <summary>It is here, and what the service has now.</summary>
    public bool IsFileReady(uint fileId) => ready.Contains(fileId);

    /// <returns><see cref="InvalidTaskId"/> for a file that there isn't, or that may not be put here.</returns>
    public ulong DownloadFile(uint fileId, uint priority)
    {
        if (fileId >= files.Length || PlaceOf(files[fileId].Key) is not { } place)
            return InvalidTaskId;
        var task = new FileTask(++lastTask, fileId, place) { Priority = priority };
        tasks[task.Id] = task;
        return task.Id;
    }

    /// <summary>One that is running comes to its end, unheard.</summary>
    public bool RemoveTask(ulong taskId) => tasks.Remove(taskId);

    public bool SetTaskPriority(ulong taskId, uint priority) => Change(taskId, task => task.Priority = priority);

    /// <summary>One that is running comes to its end.</summary>
    public bool PauseTask(ulong taskId) => Change(taskId, static task => task.Paused = true);

    public bool ResumeTask(ulong taskId) => Change(taskId, static task => task.Paused = false);

    void StartMostUrgent()
    {
        int running = 0;
        foreach (var (_, task) in tasks)
            running += task.Running ? 1 : 0;
        for (; running < config.maxDownTask && FindMostUrgent() is { } next; running++)
            Start(next);
    }

    /// <summary>Of equal ones the oldest.</summary>
    FileTask? FindMostUrgent()
    {
        FileTask? best = null;
        foreach (var (_, task) in tasks)
        {
            if (!task.Running && !task.Paused && (best == null || task.Priority > best.Priority))
                best = task;
        }
        return best;
    }

    void Start(FileTask task)
    {
        task.Running = true;
        Task.Run(() => Fetch(task));
    }

    bool Change(ulong taskId, Action<FileTask> change)
    {
        if (!tasks.TryGetValue(taskId, out var task))
            return false;
        change(task);
        return true;
    }

    /// <summary>Nothing is put outside the folder, or in place of a file of the player's own.</summary>
    static string? PlaceOf(string name)
    {
        string? place = Folders.Inside(Folders.Persistent, name);
        return File.Exists(place) && !DownloadRecord.Has(name) ? null : place;
    }

    /// <summary>One whose note is older than itself is asked for again: nothing comes, but it is noted.</summary>
    static bool IsHere(KeyValuePair<string, FileEntry> file)
    {
        var (name, announced) = file;
        if (Folders.Inside(Folders.Persistent, name) is not { } place || !Downloader.Matches(place, announced))
            return false;

        // If the list of downloads was lost, it would count as the player's own.
        if (!DownloadRecord.Has(name))
            DownloadRecord.Note(name, announced.Sha256);
        return DownloadRecord.Matches(name, place);
    }

    async Task ReadFiles()
    {
        try
        {
            var list = JsonSerializer.Deserialize<FileList>(await downloader.Read(service, end.Token), Json.Options);
            KeyValuePair<string, FileEntry>[] offered = [.. list?.Files ?? []];

            // Reading them all takes too long for a frame.
            uint[] here = [.. Enumerable.Range(0, offered.Length).Where(file => IsHere(offered[file])).Select(file => (uint)file)];
            results.Enqueue(() =>
            {
                files = offered;
                ready.UnionWith(here);
                callback.OnInitReturn(isSuccess: true, errorCode: 0);
            });
        }
        catch (Exception e)
        {
            results.Enqueue(() => callback.OnInitReturn(isSuccess: false, Explain(e)));
        }
    }

    async Task Fetch(FileTask task)
    {
        var (name, announced) = files[task.File];
        uint error = 0;
        try
        {
            // A new one is noted before it is there, too: unnoted it would count as the player's own, and never be replaced.
            if (!DownloadRecord.Has(name))
                DownloadRecord.Note(name, announced.Sha256);
            await downloader.Fetch(UpdateServices.UrlOf(service, name), task.Place, announced, end.Token);
            DownloadRecord.Note(name, announced.Sha256);
        }
        catch (Exception e)
        {
            error = Explain(e);
        }
        results.Enqueue(() =>
        {
            if (error == 0)
                ready.Add(task.File);
            if (tasks.Remove(task.Id))
                callback.OnDownloadReturn(task.Id, task.File, error == 0, error);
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
        public ulong Id { get; } = id;

        public uint File { get; } = file;

        public string Place { get; } = place;

        public uint Priority { get; set; }

        public bool Running { get; set; }

        public bool Paused { get; set; }
    }
}
