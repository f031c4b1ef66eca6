using System.IO.Compression;

namespace Game;

/// <summary>Reads single files from an archive. It is a ZIP file with another extension.</summary>
[NotReplaceable]
public sealed class OrcavelIFSDataImp : IOrcavelIFSDataInterface
{
    const uint NotOpen = uint.MaxValue;

    /// <summary>
    /// The files and folders by name. Their index is their id. The names of folders end with "/". Some archives don't list their
    /// folders, so missing ones are added.
    /// </summary>
    readonly OrderedDictionary<string, ZipArchiveEntry?> files = [];
    ZipArchive? archive;
    FileInfo package = null!;
    uint lastError;

    /// <summary>On computers, the archive is always among the packaged files.</summary>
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

    /// <summary>Archives don't change, so their files are always the newest.</summary>
    public bool IsFileNewestInIFS(string fileName) => true;

    /// <returns>Null for an unknown id.</returns>
    public string? GetFileName(uint id) => id < files.Count ? files.GetAt((int)id).Key : null;

    public uint GetFileId(string name) => files.IndexOf(name) is >= 0 and int id ? (uint)id : IOrcavelIFSDataInterface.NoFile;

    public bool IsDirectory(uint id) => GetFileName(id)?.EndsWith('/') == true;

    /// <summary>The files and folders directly in a folder.</summary>
    /// <param name="folder">Its id, or <see cref="IOrcavelIFSDataInterface.NoFile"/> for the top level.</param>
    public IEnumerable<OOVR_FIND_FILE_INFO> FindFiles(uint folder)
    {
        string parent = GetFileName(folder) ?? "";
        for (uint id = 0; id < files.Count; id++)
        {
            if (FolderOf(GetFileName(id)!) == parent)
                yield return new OOVR_FIND_FILE_INFO(id, IsDirectory(id) ? 0 : GetFileSize(id), IsDirectory(id));
        }
    }

    /// <returns>The open archive, if there is one.</returns>
    public IEnumerable<OOVR_PACKAGE_INFO> GetIfsPackagesInfo() => archive == null
        ? []
        : [new OOVR_PACKAGE_INFO(package.Name, package.FullName, (ulong)package.Length, (ulong)package.Length)];

    public uint GetFileSize(uint id) => Find(id) is { } file ? (uint)file.Length : IOrcavelIFSDataInterface.NoFile;

    public bool Read(uint id, ulong offset, byte[] buffer, ref uint length)
    {
        if (Find(id) is not { } file)
            return false;
        int maxCount = (int)Math.Min(length, buffer.Length);
        int read = 0;
        bool done = Try(() =>
        {
            using var content = file.Open();

            // Compressed files can only be read from the start, so skip the beginning.
            for (ulong remaining = offset; remaining > 0;)
            {
                int skipped = content.Read(buffer, 0, (int)Math.Min(remaining, (ulong)buffer.Length));
                if (skipped == 0)
                    break;
                remaining -= (ulong)skipped;
            }
            read = content.ReadAtLeast(buffer.AsSpan(0, maxCount), maxCount, throwOnEndOfStream: false);
        });
        if (done)
            length = (uint)read;
        return done;
    }

    /// <returns>The operating system's error code.</returns>
    public uint GetLastError() => archive == null && lastError == 0 ? NotOpen : lastError;

    ZipArchiveEntry? Find(uint id) => id < files.Count ? files.GetAt((int)id).Value : null;

    /// <returns>Empty for the top level.</returns>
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

/// <summary>A file or folder in an archive.</summary>
public readonly record struct OOVR_FIND_FILE_INFO(uint fileId, uint fileSize, bool isDirectory);

/// <summary>An archive with its available and total size in bytes.</summary>
public readonly record struct OOVR_PACKAGE_INFO(string szPackageName, string szPackageFilePath, ulong currentSize, ulong totalSize);
