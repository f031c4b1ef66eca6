using System.Collections;
using System.Collections.Concurrent;

namespace Engine.Tests;

/// <summary>The lines that are logged from now on, on any thread, until it is disposed of.</summary>
sealed class HeardLog : IReadOnlyCollection<string>, IDisposable
{
    readonly ConcurrentQueue<string> lines = new();
    readonly LogLevel least;

    /// <param name="least">Lines of a lower level aren't kept.</param>
    public HeardLog(LogLevel least = LogLevel.Info)
    {
        this.least = least;
        Log.Written += Hear;
    }

    public int Count => lines.Count;

    public void Clear() => lines.Clear();

    public IEnumerator<string> GetEnumerator() => lines.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    public void Dispose() => Log.Written -= Hear;

    void Hear(LogLevel level, string text)
    {
        if (level >= least)
            lines.Enqueue(text);
    }
}
