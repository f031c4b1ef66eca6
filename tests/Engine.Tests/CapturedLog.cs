using System.Collections;
using System.Collections.Concurrent;

namespace Engine.Tests;

/// <summary>The lines that are logged from now on, on any thread, until it is disposed of.</summary>
sealed class CapturedLog : IReadOnlyCollection<string>, IDisposable
{
    readonly ConcurrentQueue<string> lines = new();
    readonly LogLevel minLevel;

    /// <param name="minLevel">Lines of a lower level aren't kept.</param>
    public CapturedLog(LogLevel minLevel = LogLevel.Info)
    {
        this.minLevel = minLevel;
        Log.Written += Add;
    }

    public int Count => lines.Count;

    public void Clear() => lines.Clear();

    public IEnumerator<string> GetEnumerator() => lines.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    public void Dispose() => Log.Written -= Add;

    void Add(LogLevel level, string text)
    {
        if (level >= minLevel)
            lines.Enqueue(text);
    }
}
