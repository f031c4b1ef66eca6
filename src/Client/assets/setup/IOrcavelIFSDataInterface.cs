namespace Game;

/// <summary>Reads files from an archive, or "IFS".</summary>
public interface IOrcavelIFSDataInterface
{
    /// <summary>Returned by <see cref="GetFileId"/> for a missing file.</summary>
    const uint NoFile = uint.MaxValue;

    bool Init(DataIFSInitInfo info);

    /// <param name="packaged">True for the archive in the installed package, false for the copy that phones extract from it.</param>
    string GetIFSPath(bool packaged);

    uint GetFileId(string name);

    uint GetFileSize(uint id);

    /// <param name="length">The number of bytes to read. Set to the number of bytes read.</param>
    bool Read(uint id, ulong offset, byte[] buffer, ref uint length);

    uint GetLastError();
}

public sealed record DataIFSInitInfo
{
    public string ifsname { get; init; } = "";

    public string ifspath { get; init; } = "";

    /// <summary>The expected size in bytes. ZIP files don't need it.</summary>
    public ulong ifsFileSize { get; init; }

    public bool isHasPwd { get; init; }

    public string password { get; init; } = "";
}
