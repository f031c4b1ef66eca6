namespace Game;

/// <summary>Reads single files out of an archive; the update service opens it.</summary>
public interface IOrcavelIFSDataInterface
{
    /// <summary>What <see cref="GetFileId"/> gives for a file that isn't there.</summary>
    const uint NoFile = uint.MaxValue;

    bool Init(DataIFSInitInfo info);

    /// <param name="packaged">Within the program's own package, rather than extracted.</param>
    string GetIFSPath(bool packaged);

    uint GetFileId(string name);

    uint GetFileSize(uint id);

    /// <param name="length">How much to read, then how much was read.</param>
    bool Read(uint id, ulong offset, byte[] buffer, ref uint length);

    uint GetLastError();
}

/// <summary>Which archive to open.</summary>
public sealed record DataIFSInitInfo
{
    public string ifsname { get; init; } = "";

    public string ifspath { get; init; } = "";

    public ulong ifsFileSize { get; init; }

    public bool isHasPwd { get; init; }

    public string password { get; init; } = "";
}
