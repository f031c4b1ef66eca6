using System.Text;
using System.Text.Json;
using Engine;

namespace Game;

/// <summary>
/// The content on this machine, and how a newer one takes its place: its files are gathered aside, and once a note says that
/// all are there, they are moved in. Whatever ends the program, the next start has the old content or the new one.
/// </summary>
[NotReplaceable]
public static class InstalledFiles
{
    const string ListFile = "filelist.json";
    const string SetAside = ".old";

    /// <summary>The archive of the first files, if the program was delivered with one.</summary>
    public static string FirstArchive => Path.Combine(Folders.Packaged, IFSLoader.Archive);

    /// <summary>Where new files wait until all are there.</summary>
    public static string Aside => Path.Combine(Folders.Persistent, "update");

    static string NoteFile => Path.Combine(Aside, "ready.json");

    /// <summary>The newest file of a name; it may not exist.</summary>
    public static string Find(string name)
    {
        string fetched = Path.Combine(Folders.Persistent, name);
        return File.Exists(fetched) ? fetched : Path.Combine(Folders.Packaged, name);
    }

    /// <summary>Empty if there is none that can be read: then all files count as changed.</summary>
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

    /// <summary>Whether a fetched file is gone, cut short or damaged, or nobody knows any more which were fetched.</summary>
    public static bool NeedRepair()
    {
        var list = ReadList();
        return list.Files.Count == 0 ? ReadVersion() != null : list.Files.Any(static file => IsWrong(file.Key, file.Value));

        static bool IsWrong(string name, FileEntry listed)
        {
            var fetched = new FileInfo(Path.Combine(Folders.Persistent, name));
            return fetched.Exists != DownloadRecord.Has(name)
                || fetched.Exists && (fetched.Length != listed.Size || DownloadRecord.IsDamaged(name));
        }
    }

    /// <summary>Whether it is known as one of the game's, which may be replaced.</summary>
    public static bool IsKnown(string name, FileList here) => here.Files.ContainsKey(name) || DownloadRecord.Has(name);

    /// <returns>None before the first one was installed.</returns>
    public static string? ReadVersion()
    {
        string file = Path.Combine(Folders.Persistent, FileList.VersionFile);
        return File.Exists(file) ? File.ReadAllText(file).Trim() : null;
    }

    /// <summary>Goes back to what the program has brought, because it is newer than all that was fetched before.</summary>
    public static void Reset(string version)
    {
        DownloadRecord.Clear();
        Put(ListFile, File.ReadAllBytes(Path.Combine(Folders.Packaged, FileList.Packaged)));

        // The last one, so that the next start does again what was ended half-way.
        Put(FileList.VersionFile, Encoding.UTF8.GetBytes(version));
    }

    /// <summary>Lets fetched files be used whose notes were lost.</summary>
    /// <param name="right">Those that are what the list says.</param>
    public static void NoteAgain(FileList list, IEnumerable<string> right) =>
        Record(list, right.Where(static name => File.Exists(Path.Combine(Folders.Persistent, name))));

    /// <summary>Moves the changed files in, which wait in <see cref="Aside"/>.</summary>
    public static void Install(FileList list, IEnumerable<string> changed)
    {
        SafeFile.Write(NoteFile, Encoding.UTF8.GetBytes(Json.Write(new Note(list, [.. changed]))));
        FinishInstalling();
    }

    /// <summary>Does the rest of an installation that something has ended.</summary>
    public static void FinishInstalling()
    {
        if (!File.Exists(NoteFile))
        {
            // Something may have ended it before its last step.
            if (Directory.Exists(Aside) && !Directory.EnumerateFiles(Aside, "*", SearchOption.AllDirectories).Any())
                Directory.Delete(Aside, recursive: true);
            return;
        }
        if (ReadNote() is not var (list, changed))
        {
            Directory.Delete(Aside, recursive: true);
            return;
        }
        var here = ReadList();
        foreach (string name in changed)
        {
            string waiting = Path.Combine(Aside, name);
            if (!File.Exists(waiting))
                continue; // moved before
            string place = Path.Combine(Folders.Persistent, name);
            Directory.CreateDirectory(Path.GetDirectoryName(place)!);

            // After the lists were lost, it may be anybody's.
            if (File.Exists(place) && !IsKnown(name, here))
                File.Move(place, place + SetAside, overwrite: true);
            File.Move(waiting, place, overwrite: true);
        }
        Record(list, changed);
        Put(ListFile, Encoding.UTF8.GetBytes(Json.Write(list)));
        Put(FileList.VersionFile, Encoding.UTF8.GetBytes(list.Version));
        File.Delete(NoteFile);
        Directory.Delete(Aside, recursive: true);
    }

    static void Record(FileList list, IEnumerable<string> names) =>
        DownloadRecord.Note(names.Select(name => KeyValuePair.Create(name, list.Files[name].Sha256)));

    /// <returns>None when the disk has damaged it: then all is fetched again.</returns>
    static Note? ReadNote()
    {
        try
        {
            return Json.Read<Note>(File.ReadAllText(NoteFile));
        }
        catch (JsonException e)
        {
            Log.Error($"The note of an update is damaged: {e.Message}");
            return null;
        }
    }

    static void Put(string name, byte[] content) => SafeFile.Write(Path.Combine(Folders.Persistent, name), content);

    sealed record Note(FileList List, string[] Changed);
}
