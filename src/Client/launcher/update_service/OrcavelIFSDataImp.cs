using System.IO.Compression;

namespace Game;

/// <summary>Reads single files of an archive, which is a ZIP file whatever its name.</summary>
[NotReplaceable]
public sealed class OrcavelIFSDataImp : IOrcavelIFSDataInterface
{
    const uint NotOpen = uint.MaxValue;

    /// <summary>By their numbers. Folders end in "/"; some archives name them, and the others are added.</summary>
    readonly OrderedDictionary<string, ZipArchiveEntry?> files = [];
    ZipArchive? archive;
    FileInfo package = null!;
    uint lastError;

    /// <summary>Without a second container on this system, the archive lies among the packaged files.</summary>
    public string GetIFSPath(bool packaged) => InstalledFiles.FirstArchive;

    public bool Init(DataIFSInitInfo info)
    {
        Uninit();
        return !info.isHasPwd && Try(() =>
        {
            archive = ZipFile.OpenRead(info.ifspath);
            package = new FileInfo(info.ifspath);
            foreach (var file in archive.Entries)
                files[file.FullName] = file;
            foreach (var file in archive.Entries)
            {
                for (string folder = FolderOf(file.FullName); folder.Length > 0 && files.TryAdd(folder, null);)
                    folder = FolderOf(folder);
            }
        });
    }

    /// <returns>Whether there was anything to close.</returns>
    public bool Uninit()
    {
        bool wasOpen = archive != null;
        archive?.Dispose();
        archive = null;
        files.Clear();
        return wasOpen;
    }

    /// <summary>An archive doesn't change, so what it has is the newest that it can have.</summary>
    public bool IsFileNewestInIFS(string fileName) => true;

    /// <returns>None for a number that no file has.</returns>
    public string? GetFileName(uint id) => id < files.Count ? files.GetAt((int)id).Key : null;

    public uint GetFileId(string name) => files.IndexOf(name) is >= 0 and int id ? (uint)id : IOrcavelIFSDataInterface.NoFile;

    public bool IsDirectory(uint id) => GetFileName(id)?.EndsWith('/') == true;

    /// <summary>What lies right in a folder.</summary>
    /// <param name="folder">Its number, or <see cref="IOrcavelIFSDataInterface.NoFile"/> for what lies in none.</param>
    public IEnumerable<OOVR_FIND_FILE_INFO> FindFiles(uint folder)
    {
        string within = GetFileName(folder) ?? "";
        for (uint id = 0; id < files.Count; id++)
        {
            if (FolderOf(GetFileName(id)!) == within)
                yield return new OOVR_FIND_FILE_INFO(id, IsDirectory(id) ? 0 : GetFileSize(id), IsDirectory(id));
        }
    }

    /// <returns>The archives that are open: one or none.</returns>
    public IEnumerable<OOVR_PACKAGE_INFO> GetIfsPackagesInfo() => archive == null
        ? []
        : [new OOVR_PACKAGE_INFO(package.Name, package.FullName, (ulong)package.Length, (ulong)package.Length)];

    public uint GetFileSize(uint id) => Find(id) is { } file ? (uint)file.Length : IOrcavelIFSDataInterface.NoFile;

    public bool Read(uint id, ulong offset, byte[] buffer, ref uint length)
    {
        if (Find(id) is not { } file)
            return false;
        int wanted = (int)Math.Min(length, buffer.Length);
        int read = 0;
        bool done = Try(() =>
        {
            using var content = file.Open();

            // What is packed can't be entered in its middle.
            for (ulong left = offset; left > 0;)
            {
                int skipped = content.Read(buffer, 0, (int)Math.Min(left, (ulong)buffer.Length));
                if (skipped == 0)
                    break;
                left -= (ulong)skipped;
            }
            read = content.ReadAtLeast(buffer.AsSpan(0, wanted), wanted, throwOnEndOfStream: false);
        });
        if (done)
            length = (uint)read;
        return done;
    }

    /// <returns>The system's own number for it.</returns>
    public uint GetLastError() => archive == null && lastError == 0 ? NotOpen : lastError;

    ZipArchiveEntry? Find(uint id) => id < files.Count ? files.GetAt((int)id).Value : null;

    /// <returns>Empty for what lies in none.</returns>
    static string FolderOf(string name) => name[..(name.TrimEnd('/').LastIndexOf('/') + 1)];

    bool Try(Action work)
    {
        try
        {
            work();
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or InvalidDataException)
        {
            lastError = (uint)e.HResult;
            return false;
        }
    }
}

/// <summary>A file or folder that was found in an archive.</summary>
public readonly record struct OOVR_FIND_FILE_INFO(uint fileId, uint fileSize, bool isDirectory);

/// <summary>An archive, and how many of its bytes are here.</summary>
public readonly record struct OOVR_PACKAGE_INFO(string szPackageName, string szPackageFilePath, ulong currentSize, ulong totalSize);
