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

    /// <returns>Where the record is written that will take the place of another.</returns>
    public static FileStream Begin(string file) => File.Create(file + New);

    public static void Replace(IReadOnlyList<string> files)
    {
        if (files.Count > 1)
        {
            string list = files[0] + List;
            using (var written = Begin(list))
            {
                foreach (string file in files)
                    written.Write(Encoding.UTF8.GetBytes(Path.GetRelativePath(list, file) + "\n"));
                written.Flush(flushToDisk: true);
            }
            Take(list);
            Finish(list);
        }
        else if (files.Count == 1)
        {
            Take(files[0]);

            // What couldn't be finished with it is old by now.
            File.Delete(files[0] + List);
        }
    }

    /// <summary>Does what a failure has interrupted. Nobody may have read the records yet.</summary>
    public static void FinishAll(string folder)
    {
        foreach (string list in Directory.Exists(folder) ? Directory.GetFiles(folder, "*" + List) : [])
            Finish(list);
    }

    static void Finish(string list)
    {
        foreach (string name in File.ReadAllLines(list))
        {
            if (name.Contains('\0'))
            {
                Console.Error.WriteLine($"{list} is damaged: what it named stays as it was");
                continue;
            }
            string file = Path.GetFullPath(Path.Combine(list, name));
            if (File.Exists(file + New))
                Take(file);
        }
        File.Delete(list);
    }

    static void Take(string file) => File.Move(file + New, file, overwrite: true);
}
