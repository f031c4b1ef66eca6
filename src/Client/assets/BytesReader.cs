using System.Collections;
using System.Diagnostics;
using System.Runtime.InteropServices;
using Engine;

namespace Game;

/// <summary>
/// Reads large raw files into two buffers that are never made anew: one for whoever can't wait, one for queued reads, which
/// run one at a time on the pool. Whoever gets bytes uses or copies them at once, as the next read overwrites them.
/// </summary>
public sealed class BytesReader
{
    /// <summary>The size of a buffer, and of the largest file that is read.</summary>
    public const int MAX_BYTES_LENGTH = 6 << 20;

    /// <summary>Seconds by the machine's clock: the game's may pass faster than files are read.</summary>
    const double SlowRead = 5;

    /// <summary>Most files are small and there at once: so many milliseconds of a frame are for them.</summary>
    const double FrameShare = 6;

    readonly byte[] perenialBytes = GC.AllocateUninitializedArray<byte>(MAX_BYTES_LENGTH, pinned: true);
    readonly byte[] asyncBytes = GC.AllocateUninitializedArray<byte>(MAX_BYTES_LENGTH, pinned: true);
    readonly List<Request> waiting = [];
    readonly Dictionary<string, List<Action<string, string, int>>> callbackDicts = [];
    Request? reading;

    BytesReader() => GCore.Instance?.StartRoutine(OnBytesReading());

    /// <summary>What <see cref="ReadBytesFile"/> read at once.</summary>
    public static byte[] Bytes => Instance.perenialBytes;

    /// <summary>Where the same bytes lie for native code.</summary>
    public static nint BytePtr => Marshal.UnsafeAddrOfPinnedArrayElement(Bytes, 0);

    /// <summary>What a queued read has read; good until its callbacks have returned.</summary>
    public static byte[] AsyncBytes => Instance.asyncBytes;

    public static nint AsyncBytePtr => Marshal.UnsafeAddrOfPinnedArrayElement(AsyncBytes, 0);

    static BytesReader Instance => Singletons.Get<BytesReader>();

    public static void Init() => _ = Instance;

    /// <summary>The buffers are large, and nobody reads any more.</summary>
    public static void Destroy() => Singletons.Drop<BytesReader>();

    /// <summary>Reads the downloaded file of that path, or the packaged one.</summary>
    /// <param name="retI">How many bytes were read at once; below 1 none.</param>
    /// <param name="isAsync">Queues the read; the callback gets the name, the full path and how many bytes were read.</param>
    /// <param name="isPrior">Goes before all that aren't.</param>
    /// <returns>The path, by which the read can be cancelled.</returns>
    public static string ReadBytesFile(
        string path, out int retI, bool isAsync, string name, Action<string, string, int>? callback, bool isPrior)
    {
        retI = 0;
        if (isAsync)
            Instance.Queue(path, name, callback!, isPrior);
        else
            retI = Read(path, Bytes);
        return path;
    }

    /// <summary>Takes back all callbacks of an object for a path; a read that nobody else waits for isn't begun.</summary>
    public static void CancelLoad(string path, object target)
    {
        if (!Instance.callbackDicts.TryGetValue(path, out var callbacks))
            return;
        callbacks.RemoveAll(callback => callback.Target == target);
        if (callbacks.Count > 0 || Instance.reading?.Path == path)
            return;
        Instance.waiting.RemoveAll(request => request.Path == path);
        Instance.callbackDicts.Remove(path);
    }

    /// <summary>Reads a packaged file to an address with room for the largest.</summary>
    public static int ReadFromAsset(nint destination, string path) => StreamingAssetReader.ReadBytes(path, destination);

    static string FullPath(string path) => Path.Combine(ResourceModuleConfig.DownloadRoot, path);

    /// <summary>Runs on any thread.</summary>
    static int Read(string path, byte[] buffer) =>
        StreamingAssetReader.Read(ResourceModuleConfig.DownloadRoot, path, buffer) ??
        StreamingAssetReader.Read(ResourceModuleConfig.StreamingAssetRootPath, path, buffer) ?? 0;

    void Queue(string path, string name, Action<string, string, int> callback, bool isPrior)
    {
        if (callbackDicts.TryGetValue(path, out var callbacks))
        {
            if (!callbacks.Contains(callback))
                callbacks.Add(callback);
            return;
        }
        callbackDicts[path] = [callback];
        int place = isPrior ? waiting.FindIndex(request => !request.IsPrior) : -1;
        waiting.Insert(place < 0 ? waiting.Count : place, new Request(path, name, isPrior));
    }

    /// <summary>Delivers what was read and begins the next read in the same frame.</summary>
    IEnumerator OnBytesReading()
    {
        int frame = 0;
        long frameBegan = 0;
        while (true)
        {
            if (waiting.Count == 0)
            {
                yield return null;
                continue;
            }
            var request = reading = waiting[0];
            waiting.RemoveAt(0);
            long begin = Stopwatch.GetTimestamp();
            var read = BeginRead(request.Path);
            bool late = false;
            if (frame != Clock.Frame)
                (frame, frameBegan) = (Clock.Frame, begin);
            Clock.Source.Await(read, FrameShare - Stopwatch.GetElapsedTime(frameBegan).TotalMilliseconds);
            while (!read.IsCompleted)
            {
                if (!late && Stopwatch.GetElapsedTime(begin).TotalSeconds > SlowRead)
                {
                    late = true;
                    Log.Error($"加载文件{FullPath(request.Path)}用时超过5s，已跳过");
                }
                yield return null;
            }
            Deliver(request, read.Result);
        }
    }

    Task<int> BeginRead(string path)
    {
        var read = Task.Run(() => Read(path, asyncBytes));
        MainThread.Awaited?.Invoke(read);
        return read;
    }

    void Deliver(Request request, int count)
    {
        reading = null;
        if (!callbackDicts.Remove(request.Path, out var callbacks))
            return;
        foreach (var callback in callbacks)
        {
            try
            {
                callback(request.Name, FullPath(request.Path), count);
            }
            catch (Exception e)
            {
                Log.Error($"BytesReader callback error:{FullPath(request.Path)}\n{e}");
            }
        }
    }

    sealed record Request(string Path, string Name, bool IsPrior);
}
