/*
 * Checks which packed files from a server ServerLog.Write saves in its folder, and that damaged
 * content or unsuitable names leave the disk unchanged.
 */
using Engine;
using Google.Protobuf;

namespace Game.Tests;

public sealed class ServerLogTests
{
    [Fact]
    public void DamagedServerFile_IsNotSaved() => FreshClient.Run(static () =>
    {
        ServerLog.Write("crash.txt", Pack([1, 2, 3]));
        Assert.Equal([1, 2, 3], File.ReadAllBytes(SavedPath("crash.txt")));

        ServerLog.Write("crash.txt", ByteString.CopyFromUtf8("not packed"));
        // Cutting off the last two bytes leaves a valid beginning with an incomplete end.
        ServerLog.Write("crash.txt", ByteString.CopyFrom(Pack(new byte[9]).Span[..^2]));
        // 65 << 20 bytes are 65 MiB of zeros. They pack into little data, so the unpacked size
        // must be what gets the file refused.
        ServerLog.Write("crash.txt", Pack(new byte[65 << 20]));
        Assert.Equal([1, 2, 3], File.ReadAllBytes(SavedPath("crash.txt")));

        ServerLog.Write("crash.txt", Pack([4]));
        Assert.Equal([4], File.ReadAllBytes(SavedPath("crash.txt")));
    });

    [Fact]
    public void ServerFileWithAPath_IsRejected() => FreshClient.Run(static () =>
    {
        string rooted = Path.Combine(Folders.Persistent, "out");
        foreach (string name in (string[])["", ".", "..", "../out", "a/b", @"a\b", rooted, "a\0"])
            ServerLog.Write(name, Pack([1]));
        // "../out" and the rooted path would both end up directly in this folder, so a file that
        // escapes from ServerLog would be found here.
        Assert.Empty(Directory.GetFileSystemEntries(Folders.Persistent));
    });

    static string SavedPath(string name) => Path.Combine(Folders.Persistent, "ServerLog", name);

    static ByteString Pack(byte[] content) => ByteString.CopyFrom(Zlib.Pack(content));
}
