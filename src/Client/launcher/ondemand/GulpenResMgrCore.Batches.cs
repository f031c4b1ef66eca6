/*
 * Groups the downloads of many files under one id, with a single end result for a folder, a list
 * or a repair. Download and StartRestoreFiles create a Batch, and StartBatch adds a task per file,
 * which Update later starts. As tasks end, OnFileEnded counts them off until EndBatch reports the
 * result. The task list and the ready files change only on the main thread, so background work
 * hands over through the results queue.
 */
namespace Game;

// Batches of files: those of a folder or a list, or all damaged files.
public sealed partial class GulpenResMgrCore
{
    /// <param name="blSubDir">Whether to include subfolders.</param>
    /// <returns>False for a folder without files.</returns>
    public bool GetBatchDirFileCount(string dir, bool blSubDir, out uint nTotal)
    {
        nTotal = (uint)FilesIn(dir, blSubDir).Count();
        return nTotal > 0;
    }

    /// <summary>The total size of the files in bytes.</summary>
    public ulong GetBatchDirSizeCompressed(string dir, bool blSubDir) =>
        (ulong)FilesIn(dir, blSubDir).Sum(file => files[file].Value.Size);

    /// <returns>Whether all files are up to date.</returns>
    public bool IsBatchDirReady(string dir, bool blSubDir, out uint nTotal, out uint nReady, out uint nNotReady)
    {
        nReady = (uint)FilesIn(dir, blSubDir).Count(IsFileReady);
        bool exists = GetBatchDirFileCount(dir, blSubDir, out nTotal);
        nNotReady = nTotal - nReady;
        // A folder without files has nNotReady == 0 too, so only the count keeps it from being
        // reported as ready.
        return exists && nNotReady == 0;
    }

    public ulong DownloadBatchDir(string dir, bool blSubDir, bool forceSync, uint priority) =>
        Download([.. FilesIn(dir, blSubDir)], forceSync, priority);

    /// <param name="lst">Unknown names are ignored.</param>
    public ulong DownloadBatchList(IEnumerable<string> lst, bool forceSync, uint priority) =>
        Download([.. lst.Select(GetFileId).Where(static file => file != InvalidFileId).Distinct()], forceSync, priority);

    /// <summary>Checks all downloaded files, and downloads missing and damaged ones again.</summary>
    public ulong StartRestoreFiles(uint priority)
    {
        var batch = new Batch(++lastTaskId) { IsRestore = true };
        // The keys are copied because the main thread may change ready during the check. Files
        // that aren't up to date at this point aren't checked.
        var (downloaded, available) = (ready.Keys.ToArray(), files);
        Task.Run(() =>
        {
            try
            {
                var damaged = new List<uint>();
                for (int i = 0; i < downloaded.Length; i++)
                {
                    if (DigestIfCurrent(available[downloaded[i]]) == null)
                        damaged.Add(downloaded[i]);
                    uint checkedCount = (uint)i + 1;
                    results.Enqueue(() =>
                        callback.OnRestoreProgress(GulpenRestoreStage.PIS_CheckFilelistMd5, checkedCount, (uint)downloaded.Length));
                }
                // Runs on the main thread after the queued progress reports. If nothing is
                // damaged, the empty batch still ends with a success.
                results.Enqueue(() => StartBatch(batch, damaged, force: false, priority));
            }
            catch (Exception e)
            {
                results.Enqueue(() => callback.OnRestoreReturn(isSuccess: false, ErrorCodeOf(e)));
            }
        });
        return batch.Id;
    }

    IEnumerable<uint> FilesIn(string dir, bool withSubfolders)
    {
        // The closing slash keeps "tables" from matching "tables2/a.json". Without subfolders,
        // "tables/a.json" passes, but "tables/x/b.json" has another slash after position 7 and
        // doesn't. An empty name or "/" matches all paths.
        string start = dir.Trim('/') is { Length: > 0 } name ? name + "/" : "";
        for (uint file = 0; file < files.Length; file++)
        {
            string path = files[file].Key;
            if (path.StartsWith(start, StringComparison.Ordinal) && (withSubfolders || path.IndexOf('/', start.Length) < 0))
                yield return file;
        }
    }

    /// <summary>
    /// An empty request gets no batch, but one whose files are all up to date gets a valid id and
    /// ends with a success.
    /// </summary>
    ulong Download(IReadOnlyCollection<uint> requested, bool force, uint priority)
    {
        if (requested.Count == 0)
            return InvalidTaskId;
        var batch = new Batch(++lastTaskId);
        StartBatch(batch, [.. requested.Where(file => force || !IsFileReady(file))], force, priority);
        return batch.Id;
    }

    void StartBatch(Batch batch, IReadOnlyCollection<uint> requested, bool force, uint priority)
    {
        batch.RemainingFiles = requested.Count;
        batch.TotalBytes = requested.Sum(file => files[file].Value.Size);
        foreach (uint file in requested)
        {
            if (batch.IsRestore)
                ready.Remove(file);
            // Add refuses files outside the folder and the player's own. They are already counted
            // in RemainingFiles, so without this report the batch would never end.
            if (Add(file, force, priority, batch) == null)
                results.Enqueue(() => OnFileEnded(batch, file, OOVRMobileErrorCodeCheck.WrongContentCode));
        }

        // Report the end of an empty batch in the next frame, because the caller doesn't know the batch's id yet.
        if (requested.Count == 0)
            results.Enqueue(() => EndBatch(batch));
    }

    void OnFileEnded(Batch batch, uint file, uint error)
    {
        // A later success doesn't clear the code: after the results 0, 7 and 0, the batch fails
        // with 7.
        if (error != 0)
            batch.Error = error;
        if (!batch.IsRestore)
            callback.OnDownloadBatchReturn(batch.Id, file, error == 0, error, GulpenBatchDownloadType.PBT_FileTask, "");
        if (--batch.RemainingFiles == 0)
            EndBatch(batch);
    }

    void EndBatch(Batch batch)
    {
        bool succeeded = batch.Error == 0;
        if (batch.IsRestore)
            callback.OnRestoreReturn(succeeded, batch.Error);
        else
            callback.OnDownloadBatchReturn(batch.Id, InvalidFileId, succeeded, batch.Error, GulpenBatchDownloadType.PBT_BatchTask, "");
    }

    sealed class Batch(ulong id)
    {
        public ulong Id { get; } = id;

        public bool IsRestore { get; init; }

        public int RemainingFiles { get; set; }

        /// <summary>
        /// ReportProgress adds what is new since a task's last report: a file going from 100 to 250
        /// bytes adds 150.
        /// </summary>
        public long ReceivedBytes { get; set; }

        public long TotalBytes { get; set; }

        /// <summary>The latest error code, or 0.</summary>
        public uint Error { get; set; }
    }
}
