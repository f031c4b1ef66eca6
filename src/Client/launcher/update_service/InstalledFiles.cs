using System.Text;
using System.Text.Json;
using Engine;

namespace Game;

/// <summary>
/// The game's content on this machine. Updates are downloaded to a separate folder. When they are complete, a list is written and
/// the files are moved to their places. So after a crash, the next start has either the old content or the new one.
/// </summary>
[NotReplaceable]
public static class InstalledFiles
{
    const string ListFile = "filelist.json";
    const string BackupExtension = ".old";

    /// <summary>The packaged archive with the first files. It may not exist.</summary>
    public static string FirstArchive => Path.Combine(Folders.Packaged, IFSLoader.Archive);

    /// <summary>Collects the files of an update until all are downloaded.</summary>
    public static string UpdateFolder => Path.Combine(Folders.Persistent, "update");

    static string PendingUpdateFile => Path.Combine(UpdateFolder, "ready.json");

    /// <summary>The downloaded version of a file, or the packaged one. It may not exist.</summary>
    public static string Find(string name)
    {
        string downloaded = Path.Combine(Folders.Persistent, name);
        return File.Exists(downloaded) ? downloaded : Path.Combine(Folders.Packaged, name);
    }

    /// <summary>Empty if the list is missing or damaged. Then all files count as changed.</summary>
    public static FileList ReadList()
    {
        string file = Path.Combine(Folders.Persistent, ListFile);
        try
        {
            return File.Exists(file) ? Json.Read<FileList>(File.ReadAllText(file)) ?? new FileList() : new FileList();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or JsonException)
        {
            Log.Error($"The list of installed files can't be read: {e.Message}");
            return new FileList();
        }
    }

    /// <summary>Whether a downloaded file is missing, truncated or damaged, or the list of files was lost.</summary>
    public static bool NeedRepair()
    {
        var list = ReadList();
        return list.Files.Count == 0 ? ReadVersion() != null : list.Files.Any(static file => IsWrong(file.Key, file.Value));

        static bool IsWrong(string name, FileEntry listed)
        {
            var downloaded = new FileInfo(Path.Combine(Folders.Persistent, name));
            return downloaded.Exists != DownloadRecord.Has(name)
                || downloaded.Exists && (downloaded.Length != listed.Size || DownloadRecord.IsDamaged(name));
        }
    }

    /// <summary>Whether the file belongs to the game, so that an update may replace it.</summary>
    public static bool IsKnown(string name, FileList installed) => installed.Files.ContainsKey(name) || DownloadRecord.Has(name);

    /// <returns>Null before the first installation.</returns>
    public static string? ReadVersion()
    {
        string file = Path.Combine(Folders.Persistent, FileList.VersionFile);
        return File.Exists(file) ? File.ReadAllText(file).Trim() : null;
    }

    /// <summary>Deletes the downloaded content, because the packaged one is newer.</summary>
    public static void Reset(string version)
    {
        DownloadRecord.Clear();
        WriteFile(ListFile, File.ReadAllBytes(Path.Combine(Folders.Packaged, FileList.Packaged)));

        // Write the version last. After a crash, the next start repeats all of this.
        WriteFile(FileList.VersionFile, Encoding.UTF8.GetBytes(version));
    }

    /// <summary>Records files again after the list of downloads was lost. Otherwise, they wouldn't be used.</summary>
    /// <param name="correctFiles">The files whose content is correct.</param>
    public static void RecordAgain(FileList list, IEnumerable<string> correctFiles) =>
        Record(list, correctFiles.Where(static name => File.Exists(Path.Combine(Folders.Persistent, name))));

    /// <summary>Moves the changed files from <see cref="UpdateFolder"/> to their places.</summary>
    public static void Install(FileList list, IEnumerable<string> changed)
    {
        SafeFile.Write(PendingUpdateFile, Encoding.UTF8.GetBytes(Json.Write(new PendingUpdate(list, [.. changed]))));
        FinishInstallation();
    }

    /// <summary>Completes an installation that was interrupted.</summary>
    public static void FinishInstallation()
    {
        if (!File.Exists(PendingUpdateFile))
        {
            // A crash before the last step leaves empty folders.
            if (Directory.Exists(UpdateFolder) && !Directory.EnumerateFiles(UpdateFolder, "*", SearchOption.AllDirectories).Any())
                Directory.Delete(UpdateFolder, recursive: true);
            return;
        }
        if (ReadPendingUpdate() is not var (list, changed))
        {
            Directory.Delete(UpdateFolder, recursive: true);
            return;
        }
        var installed = ReadList();
        foreach (string name in changed)
        {
            string downloaded = Path.Combine(UpdateFolder, name);
            if (!File.Exists(downloaded))
                continue; // It was moved before a crash.
            string target = Path.Combine(Folders.Persistent, name);
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);

            // If the lists were lost, this may be one of the player's own files.
            if (File.Exists(target) && !IsKnown(name, installed))
                File.Move(target, target + BackupExtension, overwrite: true);
            File.Move(downloaded, target, overwrite: true);
        }
        Record(list, changed);
        WriteFile(ListFile, Encoding.UTF8.GetBytes(Json.Write(list)));
        WriteFile(FileList.VersionFile, Encoding.UTF8.GetBytes(list.Version));
        File.Delete(PendingUpdateFile);
        Directory.Delete(UpdateFolder, recursive: true);
    }

    static void Record(FileList list, IEnumerable<string> names) =>
        DownloadRecord.Add(names.Select(name => KeyValuePair.Create(name, list.Files[name].Sha256)));

    /// <returns>Null if the file is damaged. Then everything is downloaded again.</returns>
    static PendingUpdate? ReadPendingUpdate()
    {
        try
        {
            return Json.Read<PendingUpdate>(File.ReadAllText(PendingUpdateFile));
        }
        catch (JsonException e)
        {
            Log.Error($"The list of a pending update is damaged: {e.Message}");
            return null;
        }
    }

    static void WriteFile(string name, byte[] content) => SafeFile.Write(Path.Combine(Folders.Persistent, name), content);

    sealed record PendingUpdate(FileList List, string[] Changed);
}
