using System.IO.Compression;

namespace Game;

/// <summary>Reads single files of an archive, which is a ZIP file whatever its name.</summary>
[NotReplaceable]
public sealed class OrcavelIFSDataImp : IOrcavelIFSDataInterface
{
    const uint NotOpen = uint.MaxValue;

    ZipArchive? archive;
    uint lastError;

    /// <summary>Without a second container on this system, the archive lies among the packaged files.</summary>
    public string GetIFSPath(bool packaged) => InstalledFiles.FirstArchive;

    public bool Init(DataIFSInitInfo info)
    {
        Uninit();
        return !info.isHasPwd && Try(() => archive = ZipFile.OpenRead(info.ifspath));
    }

    /// <returns>Whether there was anything to close.</returns>
    public bool Uninit()
    {
        bool wasOpen = archive != null;
        archive?.Dispose();
        archive = null;
        return wasOpen;
    }

    public uint GetFileId(string name)
    {
        for (int i = 0; i < archive?.Entries.Count; i++)
        {
            if (archive.Entries[i].FullName == name)
                return (uint)i;
        }
        return IOrcavelIFSDataInterface.NoFile;
    }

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

    ZipArchiveEntry? Find(uint id) => id < archive?.Entries.Count ? archive.Entries[(int)id] : null;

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
