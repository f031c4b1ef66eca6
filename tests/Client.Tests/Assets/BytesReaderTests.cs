/*
 * Checks BytesReader, which reads files into shared buffers, either at once or through a queue
 * that calls back. Start prepares empty asset folders, the game core and the reader, in this
 * order, before a test adds files. Queued results are written down by Reader objects as lines of
 * name, request and text, so one list shows order, content and missing calls.
 */
using System.Text;
using Engine;

namespace Game.Tests;

public sealed class BytesReaderTests
{
    [Fact]
    public void QueuedRead_CallsEachCallbackOnce() => FreshClient.Run(static () =>
    {
        Start();
        var calls = new List<string>();
        Put(Folders.Packaged, "a", "packaged");
        Put(Folders.Packaged, "b", "old");
        Put(Folders.Persistent, "b", "new");
        Put(Folders.Persistent, "c", "c");
        var first = new Reader("first", calls);
        var second = new Reader("second", calls);
        Queue("a", first);

        // Starts to read "a", so that "urgent" can't overtake it.
        Headless.Frame(seconds: 0.03);
        Queue("b", first);
        Queue("c", first);
        Queue("b", second);
        // Each use of reader.Read creates a new delegate, but delegates with the same target and
        // method are equal. The repeated request therefore adds no second call.
        Queue("b", second);
        Queue("gone", first);
        Queue("urgent", second, isPrior: true);
        // Cancelling takes both path and callback. File "c" exists, so only this line keeps it out
        // of the results.
        BytesReader.CancelLoad("c", first);
        Headless.Until(() => calls.Count >= 5);

        // The files "urgent" and "gone" don't exist.
        Assert.Equal(["first a packaged", "second urgent ", "first b new", "second b new", "first gone "], calls);
    });

    [Fact]
    public void FileAboveSixMegabytes_IsNotRead() => FreshClient.Run(static () =>
    {
        Start();
        AssetFolders.PutFile(Folders.Persistent, "largest", new byte[BytesReader.MAX_BYTES_LENGTH]);
        AssetFolders.PutFile(Folders.Persistent, "larger", new byte[BytesReader.MAX_BYTES_LENGTH + 1]);
        // The downloaded file is too large, and the packaged one of the same name must not take
        // its place: the read below returns 0 bytes, not 8.
        Put(Folders.Packaged, "larger", "packaged");
        Assert.Equal(BytesReader.MAX_BYTES_LENGTH, Read("largest"));
        Assert.Equal(0, Read("larger"));
        // A path that leads out of the persistent folder gives no bytes.
        Assert.Equal(0, Read("../preferences.json"));
        // Reads the packaged file directly, and 8 is the length of "packaged".
        Assert.Equal(8, BytesReader.ReadFromAsset(BytesReader.BytePtr, "larger"));
        Assert.Equal("packaged", Encoding.UTF8.GetString(BytesReader.Bytes, 0, 8));

        static int Read(string path)
        {
            // The path is returned even when nothing was read, so only the count tells whether
            // there is content.
            Assert.Equal(path, BytesReader.ReadBytesFile(path, out int count, isAsync: false, name: "", callback: null, isPrior: false));
            return count;
        }
    });

    static void Start()
    {
        AssetFolders.Start();
        GCore.Instance!.GCoreStart(Headless.WithoutWindows());
        BytesReader.Init();
    }

    static void Put(string folder, string name, string text) => AssetFolders.PutFile(folder, name, Encoding.UTF8.GetBytes(text));

    static void Queue(string path, Reader reader, bool isPrior = false) =>
        BytesReader.ReadBytesFile(path, out _, isAsync: true, path, reader.Read, isPrior);

    sealed class Reader(string name, List<string> calls)
    {
        public void Read(string request, string fullPath, int count)
        {
            // The reported path is in the persistent folder even if the bytes came from the
            // packaged file, as for "a", or if no file exists.
            Assert.Equal(Path.Combine(Folders.Persistent, request), fullPath);
            // Only the first count bytes belong to this request. A missing file has count 0, so
            // its line ends after the space.
            calls.Add($"{name} {request} {Encoding.UTF8.GetString(BytesReader.AsyncBytes, 0, count)}");

            // An error in a callback must not stop the queue.
            if (name == "first" && request == "a")
                throw new InvalidOperationException("expected by the test");
        }
    }
}
