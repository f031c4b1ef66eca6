using System.Text;

namespace Servers;

/// <summary>
/// Replaces files by new ones that were written beside them. Of those that belong together all are new in the end, or none, even
/// when the power fails in between.
/// </summary>
static class AtomicFiles
{
    const string New = ".new";

    /// <summary>Beside the first of them stands a list of all.</summary>
    const string List = ".together";

    /// <summary>What can't be replaced yet, and the list that names it: another program holds it open, say.</summary>
    static readonly Dictionary<string, string> unfinished = [];

    /// <summary>Every single change on the disk goes through it: tests see there what a power cut would leave, or refuse it.</summary>
    public static Action<string, Action> Change { private get; set; } = static (_, change) => change();

    /// <summary>
    /// Writes the record down that will take the place of another. What is unfinished comes first: when the power failed now, a
    /// record that is half written would be taken for what belongs to the others.
    /// </summary>
    public static void Write(string file, byte[] record)
    {
        lock (unfinished)
        {
            if (unfinished.TryGetValue(Path.GetFullPath(file), out string? list))
                Finish(list);
        }
        Change(file + New, () =>
        {
            using var written = File.Create(file + New);
            written.Write(record);
            written.Flush(flushToDisk: true);
        });
    }

    public static void Replace(IReadOnlyList<string> files)
    {
        if (files.Count > 1)
        {
            string list = files[0] + List;
            WriteList(list, files);
            lock (unfinished)
                Finish(list);
        }
        else if (files.Count == 1)
        {
            Take(files[0]);
        }
    }

    /// <summary>Writes down what can wait until the disk takes it: whoever keeps it tries again.</summary>
    /// <param name="what">Stands in the log when it can't be.</param>
    public static bool Try(string what, Action write)
    {
        try
        {
            write();
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Console.Error.WriteLine($"{what} can't be kept yet: {e.Message}");
            return false;
        }
    }

    /// <summary>Does what a failure has interrupted. Nobody may have read the records yet.</summary>
    public static void FinishAll(string folder)
    {
        lock (unfinished)
        {
            foreach (string list in Directory.Exists(folder) ? Directory.GetFiles(folder, "*" + List) : [])
                Finish(list);
        }
    }

    /// <exception cref="IOException">Not all can be replaced. From now on the list names only the others.</exception>
    static void Finish(string list)
    {
        string[] names = File.ReadAllLines(list);
        var blocked = new List<string>();
        string obstacle = "";
        foreach (string name in names)
        {
            if (name.Contains('\0'))
            {
                Console.Error.WriteLine($"{list} is damaged: what it named stays as it was");
                continue;
            }
            string file = Path.GetFullPath(Path.Combine(list, name));
            unfinished[file] = list;
            try
            {
                if (File.Exists(file + New))
                    Take(file);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                obstacle = e.Message;
                blocked.Add(file);
            }
        }
        if (blocked.Count == 0)
            Delete(list);
        else if (blocked.Count < names.Length)
            WriteList(list, blocked);
        foreach (string done in unfinished.Where(one => one.Value == list).Select(one => one.Key).Except(blocked).ToArray())
            unfinished.Remove(done);
        if (blocked.Count > 0)
            throw new IOException(obstacle);
    }

    static void WriteList(string list, IEnumerable<string> files)
    {
        Write(list, Encoding.UTF8.GetBytes(string.Concat(files.Select(file => Path.GetRelativePath(list, file) + "\n"))));
        Take(list);
    }

    public static void Move(string file, string to) => Change(to, () => File.Move(file, to, overwrite: true));

    public static void Delete(string file) => Change(file, () => File.Delete(file));

    static void Take(string file) => Move(file + New, file);
}
