using System.Collections;
using System.Collections.Concurrent;

namespace Engine.Tests;

/// <summary>Collects log messages of all threads until it is disposed.</summary>
sealed class CapturedLog : IReadOnlyCollection<string>, IDisposable
{
    readonly ConcurrentQueue<string> messages = new();
    readonly LogLevel minLevel;

    /// <param name="minLevel">Messages with a lower level are ignored.</param>
    public CapturedLog(LogLevel minLevel = LogLevel.Info)
    {
        this.minLevel = minLevel;
        Log.Written += Add;
    }

    public int Count => messages.Count;

    public void Clear() => messages.Clear();

    public IEnumerator<string> GetEnumerator() => messages.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    public void Dispose() => Log.Written -= Add;

    void Add(LogLevel level, string text)
    {
        if (level >= minLevel)
            messages.Enqueue(text);
    }
}
