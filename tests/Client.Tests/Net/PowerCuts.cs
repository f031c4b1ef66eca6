using Servers;

namespace Game.Tests;

/// <summary>
/// Keeps a copy of a world's folder from before each single change on the disk: so much is left of it when the servers are killed at
/// that moment.
/// </summary>
sealed class PowerCuts : IDisposable
{
    readonly string world;
    readonly string copies;
    readonly Lock disk = new();
    string last = "";
    int changes;

    /// <param name="copies">Where they come.</param>
    public PowerCuts(string world, string copies)
    {
        (this.world, this.copies) = (world, copies);
        AtomicFiles.Change = (file, change) =>
        {
            lock (disk)
            {
                string name = Path.GetRelativePath(world, file);
                Copy($"before {name}");
                if (FailEvery > 0 && ++changes % FailEvery == 0)
                    throw new IOException($"The disk doesn't take {name}");
                if (name.EndsWith(".new", StringComparison.Ordinal))
                {
                    File.WriteAllText(file, "{");
                    Copy($"within {name}");
                }
                change();
            }
        };
    }

    /// <summary>Of so many changes the disk refuses one; 0: none.</summary>
    public int FailEvery { get; set; }

    /// <summary>In their order: what comes next, and where the copy is. What differs only in records that nobody would read is there once.</summary>
    public List<(string Moment, string Folder)> Moments { get; } = [];

    public void Dispose()
    {
        AtomicFiles.Change = static (_, change) => change();
        Copy("in the end");
    }

    void Copy(string moment)
    {
        string[] files = [.. Directory.GetFiles(world, "*.json*", SearchOption.AllDirectories).Order()];
        bool isUnfinished = files.Any(static file => file.EndsWith(".together", StringComparison.Ordinal));
        string now = string.Concat(files.Where(file => isUnfinished || !file.EndsWith(".new", StringComparison.Ordinal))
            .Select(static file => file + File.ReadAllText(file)));
        if (now == last)
            return;
        last = now;
        string copy = Path.Combine(copies, $"{Moments.Count}");
        foreach (string file in files)
        {
            string to = Path.Combine(copy, Path.GetRelativePath(world, file));
            Directory.CreateDirectory(Path.GetDirectoryName(to)!);
            File.Copy(file, to);
        }
        Moments.Add((moment, copy));
    }
}
