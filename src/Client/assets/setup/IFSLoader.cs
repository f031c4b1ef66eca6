using Engine;

namespace Game;

/// <summary>Reads single files of the first package's archive. Any thread may ask.</summary>
public sealed class IFSLoader
{
    public const string Archive = "first_source.png";
    const ulong ArchiveSize = 4 << 20;

    readonly Lock balanceLock = new();
    readonly IOrcavelIFSDataInterface mgr;
    readonly bool initFinished;

    public IFSLoader(IOrcavelIFSDataInterface archive)
    {
        mgr = archive;
        string path = mgr.GetIFSPath(packaged: false);
        initFinished = mgr.Init(new DataIFSInitInfo { ifsname = Archive, ifspath = path, ifsFileSize = ArchiveSize });
        if (!initFinished)
            Log.Info("Orcavel IFS Data init failed");
    }

    /// <summary>Reads a whole file to the buffer's start.</summary>
    /// <returns>How many bytes; 0, with a line in the log, when it can't be read.</returns>
    public int Read(string path, byte[] buffer)
    {
        if (!initFinished)
            return 0;
        lock (balanceLock)
        {
            uint id = mgr.GetFileId(path);
            uint length = id == IOrcavelIFSDataInterface.NoFile ? 0 : mgr.GetFileSize(id);
            if (id == IOrcavelIFSDataInterface.NoFile || length > buffer.Length)
                Log.Error($"IFSLoader Read [{path}] failed");
            else if (mgr.Read(id, 0, buffer, ref length))
                return (int)length;
            else
                Log.Error("IFSLoader errorcode: " + mgr.GetLastError());
            return 0;
        }
    }

    public bool CheckFileExist(string path) => initFinished && mgr.GetFileId(path) != IOrcavelIFSDataInterface.NoFile;
}
