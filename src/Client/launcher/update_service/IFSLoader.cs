using Engine;

namespace Game;

/// <summary>Reads files from the archive that is installed with the game. Thread-safe.</summary>
public sealed class IFSLoader
{
    /// <summary>A ZIP file, despite its extension.</summary>
    public const string Archive = "first_source.png";
    const ulong ExpectedArchiveSize = 4 << 20;

    public static IFSLoader Instance => Singletons.Get<IFSLoader>();

    /// <summary>Only one thread can read at a time.</summary>
    readonly Lock balanceLock = new();
    readonly IOrcavelIFSDataInterface mgr;
    readonly bool initFinished;

    public IFSLoader() : this(new OrcavelIFSDataImp()) { }

    public IFSLoader(IOrcavelIFSDataInterface archive)
    {
        mgr = archive;
        // On phones, the archive is copied out of the installed package first.
        string path = mgr.GetIFSPath(packaged: false);
        initFinished = mgr.Init(new DataIFSInitInfo { ifsname = Archive, ifspath = path, ifsFileSize = ExpectedArchiveSize });
        if (!initFinished)
            Log.Info("Orcavel IFS Data init failed");
    }

    /// <summary>Reads a whole file.</summary>
    /// <returns>The number of bytes, or 0 if the file can't be read.</returns>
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
