using System.Diagnostics;

namespace Engine;

/// <summary>Writes files atomically: after a crash or with a full disk, the old content remains.</summary>
public static class SafeFile
{
    public static void Write(string path, ReadOnlySpan<byte> content)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        string temporary = path + ".new";
        using (var file = new FileStream(temporary, FileMode.Create, FileAccess.Write))
        {
            file.Write(content);
            file.Flush(flushToDisk: true);
        }
        File.Move(temporary, path, overwrite: true);
    }

    /// <summary>Locks a file, so that several programs that use the same folder take turns.</summary>
    /// <exception cref="IOException">The lock isn't released in time, or the disk can't be accessed.</exception>
    public static FileStream Lock(string path, TimeSpan maxWait)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        long began = Stopwatch.GetTimestamp();
        while (true)
        {
            try
            {
                return new FileStream(path, FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);
            }
            catch (IOException) when (Stopwatch.GetElapsedTime(began) < maxWait)
            {
                Thread.Sleep(5);
            }
        }
    }

    /// <summary>Deletes files that are older than the given age. Newer files may belong to another running game.</summary>
    public static void DeleteOld(string folder, TimeSpan maxAge)
    {
        if (!Directory.Exists(folder))
            return;
        foreach (string file in Directory.GetFiles(folder).Where(file => File.GetLastWriteTimeUtc(file) < DateTime.UtcNow - maxAge))
        {
            try
            {
                File.Delete(file);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                Log.Warning($"An old file can't be deleted: {e.Message}"); // It may belong to another user of this machine.
            }
        }
    }
}
