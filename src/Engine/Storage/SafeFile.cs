using System.Diagnostics;

namespace Engine;

/// <summary>Writes files so that a crash or a full disk leaves the old content, never half of the new.</summary>
public static class SafeFile
{
    public static void Write(string path, ReadOnlySpan<byte> content)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        string fresh = path + ".new";
        using (var file = new FileStream(fresh, FileMode.Create, FileAccess.Write))
        {
            file.Write(content);
            file.Flush(flushToDisk: true);
        }
        File.Move(fresh, path, overwrite: true);
    }

    /// <summary>Two games can run on the same folder: what each does while it holds this file, they do one after the other.</summary>
    /// <exception cref="IOException">The other one takes too long, or the disk refuses.</exception>
    public static FileStream TakeTurn(string path, TimeSpan patience)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        long began = Stopwatch.GetTimestamp();
        while (true)
        {
            try
            {
                return new FileStream(path, FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);
            }
            catch (IOException) when (Stopwatch.GetElapsedTime(began) < patience)
            {
                Thread.Sleep(5);
            }
        }
    }

    /// <summary>Any number of games may hold the file so, but none while another one has its turn.</summary>
    /// <exception cref="IOException">One has, or the disk refuses.</exception>
    public static FileStream Share(string path) => new(path, FileMode.OpenOrCreate, FileAccess.Read, FileShare.Read);
}
