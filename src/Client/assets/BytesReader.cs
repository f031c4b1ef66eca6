using System.Collections;
using System.Diagnostics;
using System.Runtime.InteropServices;
using Engine;

namespace Game;

/// <summary>
/// Reads large files into two reused buffers: one for synchronous reads and one for queued reads, which run one after the other on the
/// thread pool. Use or copy the bytes at once, because the next read overwrites them.
/// </summary>
public sealed class BytesReader
{
    /// <summary>The size of each buffer, and the maximum size of a file.</summary>
    public const int MAX_BYTES_LENGTH = 6 << 20;

    /// <summary>After this many seconds of the system clock, a slow read is logged. The game's clock can run faster in tests.</summary>
    const double SlowRead = 5;

    /// <summary>How many milliseconds per frame to wait for reads. Most files are small, so this delivers several per frame.</summary>
    const double FrameShare = 6;

    readonly byte[] syncBytes = GC.AllocateUninitializedArray<byte>(MAX_BYTES_LENGTH, pinned: true);
    readonly byte[] asyncBytes = GC.AllocateUninitializedArray<byte>(MAX_BYTES_LENGTH, pinned: true);
    readonly List<Request> waiting = [];
    readonly Dictionary<string, List<Action<string, string, int>>> callbackDicts = [];
    Request? reading;

    BytesReader() => GCore.Instance?.StartRoutine(OnBytesReading());

    /// <summary>The result of synchronous reads.</summary>
    public static byte[] Bytes => Instance.syncBytes;

    /// <summary>The address of <see cref="Bytes"/>, for native code.</summary>
    public static nint BytePtr => Marshal.UnsafeAddrOfPinnedArrayElement(Bytes, 0);

    /// <summary>The result of a queued read. Only valid in its callbacks.</summary>
    public static byte[] AsyncBytes => Instance.asyncBytes;

    public static nint AsyncBytePtr => Marshal.UnsafeAddrOfPinnedArrayElement(AsyncBytes, 0);

    static BytesReader Instance => Singletons.Get<BytesReader>();

    public static void Init() => _ = Instance;

    /// <summary>Frees the buffers.</summary>
    public static void Destroy() => Singletons.Drop<BytesReader>();

    /// <summary>Reads the downloaded file, or the packaged one if there is none.</summary>
    /// <param name="retI">The number of bytes of a synchronous read, or 0 if it failed.</param>
    /// <param name="isAsync">Queue the read. The callback gets the name, the full path and the number of bytes.</param>
    /// <param name="isPrior">Read the file before those without priority.</param>
    /// <returns>The path, for <see cref="CancelLoad"/>.</returns>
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

    /// <summary>Removes an object's callbacks for a path. If there are no others, the file isn't read.</summary>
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

    /// <summary>Reads a packaged file to an address with room for <see cref="MAX_BYTES_LENGTH"/>.</summary>
    public static int ReadFromAsset(nint destination, string path) => StreamingAssetReader.ReadBytes(path, destination);

    static string FullPath(string path) => Path.Combine(ResourceModuleConfig.DownloadRoot, path);

    /// <summary>Can run on any thread.</summary>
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
        int index = isPrior ? waiting.FindIndex(request => !request.IsPrior) : -1;
        waiting.Insert(index < 0 ? waiting.Count : index, new Request(path, name, isPrior));
    }

    /// <summary>Can deliver several files per frame.</summary>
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
                    Log.Error($"加载文件{FullPath(request.Path)}用时超过5s，已跳过"); // "Reading this file takes more than 5 seconds"
                }
                yield return null;
            }
            Deliver(request, read.Result);
        }
    }

    Task<int> BeginRead(string path)
    {
        var read = Task.Run(() => Read(path, asyncBytes));
        Clock.Source.OnTaskStarted(read);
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
