namespace Game;

// Many files at once: those of a folder or a list, or all that were damaged.
public sealed partial class GulpenResMgrCore
{
    /// <param name="blSubDir">Those in the folders below it, too.</param>
    /// <returns>False for a folder without files.</returns>
    public bool GetBatchDirFileCount(string dir, bool blSubDir, out uint nTotal)
    {
        nTotal = (uint)FilesIn(dir, blSubDir).Count();
        return nTotal > 0;
    }

    /// <summary>How many bytes all of them have.</summary>
    public ulong GetBatchDirSizeCompressed(string dir, bool blSubDir) =>
        (ulong)FilesIn(dir, blSubDir).Sum(file => files[file].Value.Size);

    /// <returns>Whether all of them are here.</returns>
    public bool IsBatchDirReady(string dir, bool blSubDir, out uint nTotal, out uint nReady, out uint nNotReady)
    {
        nReady = (uint)FilesIn(dir, blSubDir).Count(IsFileReady);
        bool known = GetBatchDirFileCount(dir, blSubDir, out nTotal);
        nNotReady = nTotal - nReady;
        return known && nNotReady == 0;
    }

    public ulong DownloadBatchDir(string dir, bool blSubDir, bool forceSync, uint priority) =>
        Download([.. FilesIn(dir, blSubDir)], forceSync, priority);

    /// <param name="lst">Names that the service doesn't know are passed over.</param>
    public ulong DownloadBatchList(IEnumerable<string> lst, bool forceSync, uint priority) =>
        Download([.. lst.Select(GetFileId).Where(static file => file != InvalidFileId).Distinct()], forceSync, priority);

    /// <summary>Looks through all files that were fetched, and fetches again what was damaged or has gone since.</summary>
    public ulong StartRestoreFiles(uint priority)
    {
        var restoring = new Batch(++lastTask) { Restores = true };
        var (fetched, offered) = (ready.Keys.ToArray(), files);
        Task.Run(() =>
        {
            var damaged = new List<uint>();
            for (int i = 0; i < fetched.Length; i++)
            {
                if (FindHere(offered[fetched[i]]) == null)
                    damaged.Add(fetched[i]);
                uint now = (uint)i + 1;
                results.Enqueue(() =>
                    callback.OnRestoreProgress(GulpenRestoreStage.PIS_CheckFilelistMd5, now, (uint)fetched.Length));
            }
            results.Enqueue(() => Begin(restoring, damaged, again: false, priority));
        });
        return restoring.Id;
    }

    IEnumerable<uint> FilesIn(string dir, bool below)
    {
        string start = dir.Trim('/') is { Length: > 0 } name ? name + "/" : "";
        for (uint file = 0; file < files.Length; file++)
        {
            string path = files[file].Key;
            if (path.StartsWith(start, StringComparison.Ordinal) && (below || path.IndexOf('/', start.Length) < 0))
                yield return file;
        }
    }

    ulong Download(IReadOnlyCollection<uint> wanted, bool again, uint priority)
    {
        if (wanted.Count == 0)
            return InvalidTaskId;
        var batch = new Batch(++lastTask);
        Begin(batch, [.. wanted.Where(file => again || !IsFileReady(file))], again, priority);
        return batch.Id;
    }

    void Begin(Batch batch, IReadOnlyCollection<uint> wanted, bool again, uint priority)
    {
        batch.Left = wanted.Count;
        batch.Total = wanted.Sum(file => files[file].Value.Size);
        foreach (uint file in wanted)
        {
            if (batch.Restores)
                ready.Remove(file);
            if (Add(file, again, priority, batch) == null)
                results.Enqueue(() => EndFile(batch, file, OOVRMobileErrorCodeCheck.WrongContentCode));
        }

        // Whoever asked doesn't know its number yet.
        if (wanted.Count == 0)
            results.Enqueue(() => End(batch));
    }

    void EndFile(Batch batch, uint file, uint error)
    {
        if (error != 0)
            batch.Error = error;
        if (!batch.Restores)
            callback.OnDownloadBatchReturn(batch.Id, file, error == 0, error, GulpenBatchDownloadType.PBT_FileTask, "");
        if (--batch.Left == 0)
            End(batch);
    }

    void End(Batch batch)
    {
        bool whole = batch.Error == 0;
        if (batch.Restores)
            callback.OnRestoreReturn(whole, batch.Error);
        else
            callback.OnDownloadBatchReturn(batch.Id, InvalidFileId, whole, batch.Error, GulpenBatchDownloadType.PBT_BatchTask, "");
    }

    sealed class Batch(ulong id)
    {
        public ulong Id { get; } = id;

        public bool Restores { get; init; }

        public int Left { get; set; }

        /// <summary>In bytes.</summary>
        public long Now { get; set; }

        public long Total { get; set; }

        /// <summary>The latest one.</summary>
        public uint Error { get; set; }
    }
}
