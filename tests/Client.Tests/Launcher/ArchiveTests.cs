/*
 * Checks that the archive reader can open a zip file that Python has written, using a temporary
 * folder for the sources and the archive. The single test follows the reader from closed to open
 * and back, then through a failed Init, and calls AssertClosed whenever it should be closed.
 */
using System.Diagnostics;
using System.Text;

namespace Game.Tests;

public sealed class ArchiveTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("archive-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void ArchiveOfAnotherProgram_CanBeRead()
    {
        AssetFolders.PutFile(folder, "a/long.txt", Encoding.ASCII.GetBytes(new string('-', 50_000) + "end"));
        AssetFolders.PutFile(folder, "b.txt", "short"u8.ToArray());
        // Needs python3 on the path. Naming the folder "a/" also stores an entry for the folder
        // itself, which is listed below with size 0.
        using (var packing = Process.Start(new ProcessStartInfo("python3", ["-m", "zipfile", "-c", "first_source.png", "a/", "b.txt"])
        {
            WorkingDirectory = folder,
        })!)
        {
            // The archive is complete only when the process has ended.
            packing.WaitForExit();
        }

        var reader = new OrcavelIFSDataImp();
        AssertClosed();
        // The archive has the extension of a picture, but is a zip file.
        Assert.True(reader.Init(new DataIFSInitInfo { ifspath = Path.Combine(folder, "first_source.png") }));
        Assert.Equal("short", Read("b.txt", 0, 100));
        // The 50,000 dashes end at offset 49,999, so one dash and "end" remain.
        Assert.Equal("-end", Read("a/long.txt", 49_999, 100));
        Assert.Equal("--", Read("a/long.txt", 49_000, 2));
        // Reading past the end succeeds with a length of 0.
        Assert.Equal("", Read("b.txt", 9, 2));
        Assert.Equal(50_003u, reader.GetFileSize(reader.GetFileId("a/long.txt")));
        Assert.Equal(IOrcavelIFSDataInterface.NoFile, reader.GetFileId("c"));
        var package = reader.GetIfsPackagesInfo().Single();
        // This is the size of the archive on disk, not the sum of its contents.
        Assert.Equal((ulong)new FileInfo(package.szPackageFilePath).Length, package.totalSize);
        Assert.Equal(["a/ 0", "b.txt 5"], NamesAndSizes(folderId: IOrcavelIFSDataInterface.NoFile));
        Assert.Equal(["a/long.txt 50003"], NamesAndSizes(reader.GetFileId("a/")));
        Assert.True(reader.Uninit());
        AssertClosed();
        Assert.False(reader.Init(new DataIFSInitInfo { ifspath = Path.Combine(folder, "b.txt") }));
        AssertClosed();

        // The reader lowers the length to what it has read: 100 becomes 5 for "short". Callers
        // can't ask for more than the buffer's 100 bytes.
        string Read(string name, ulong offset, uint length)
        {
            byte[] buffer = new byte[100];
            Assert.True(reader.Read(reader.GetFileId(name), offset, buffer, ref length));
            return Encoding.ASCII.GetString(buffer, 0, (int)length);
        }

        string[] NamesAndSizes(uint folderId) =>
            [.. reader.FindFiles(folderId).Select(found => $"{reader.GetFileName(found.fileId)} {found.fileSize}").Order()];

        // A closed reader must refuse each of these calls, even Uninit, and report an error after
        // the failed read.
        void AssertClosed()
        {
            uint length = 5;
            Assert.Equal(IOrcavelIFSDataInterface.NoFile, reader.GetFileId("b.txt"));
            Assert.Equal(IOrcavelIFSDataInterface.NoFile, reader.GetFileSize(0));
            Assert.False(reader.Read(0, 0, new byte[5], ref length));
            Assert.NotEqual(0u, reader.GetLastError());
            Assert.False(reader.Uninit());
        }
    }
}
