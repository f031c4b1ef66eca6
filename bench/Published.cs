using System.Diagnostics;
using System.Globalization;

namespace Bench;

/// <summary>
/// The benchmarks of one commit, published like the game. In a normal build, just-in-time compilation would be measured too.
/// </summary>
sealed class Published
{
    /// <summary>The argument with which the published program measures a subject.</summary>
    public const string Measuring = "--measure";

    const int NameLength = 60;

    readonly string program;

    /// <summary>The lowest values of all runs by name, because other programs can slow down a run.</summary>
    readonly Dictionary<string, double> values = [];

    Published(string folder) => program = Path.Combine(folder, "Bench");

    static string Root
    {
        get
        {
            var folder = new DirectoryInfo(AppContext.BaseDirectory);
            while (!File.Exists(Path.Combine(folder.FullName, "Tovrin.slnx")))
                folder = folder.Parent ?? throw new InvalidOperationException("This program isn't in the folder of its sources");
            return folder.FullName;
        }
    }

    /// <param name="folder">Receives the program.</param>
    public static Published Current(string folder)
    {
        Publish(Root, folder);
        return new Published(folder);
    }

    /// <summary>Keeps the latest commit's program, because it is often compared several times.</summary>
    public static Published At(string commit)
    {
        string kept = Path.Combine(Root, "artifacts", "bench");
        string folder = Path.Combine(kept, Run("git", "-C", Root, "rev-parse", commit).Trim());
        if (Directory.Exists(folder))
            return new Published(folder);
        if (Directory.Exists(kept))
            Directory.Delete(kept, recursive: true);
        string sources = Directory.CreateTempSubdirectory("bench-sources-").FullName;
        Run("git", "-C", Root, "worktree", "add", "--detach", sources, commit);
        try
        {
            CopyPackedContent(sources);
            string unfinished = folder + ".new";
            Publish(sources, unfinished);
            Directory.Move(unfinished, folder);
            return new Published(folder);
        }
        finally
        {
            Run("git", "-C", Root, "worktree", "remove", "--force", sources);
        }
    }

    /// <summary>Prints a value in the published program.</summary>
    public static void Print(Budget budget) => Console.WriteLine($"{budget.Name,-NameLength} {budget.Measure():0.###}");

    /// <returns>Null if this commit doesn't have the budget.</returns>
    public double? ValueOf(Budget budget) => values.TryGetValue(budget.Name, out double value) ? value : null;

    public void Measure(string subject)
    {
        using var measuring = Process.Start(new ProcessStartInfo(program, [Measuring, subject]) { RedirectStandardOutput = true })!;
        while (measuring.StandardOutput.ReadLine() is { } line)
        {
            // The game logs to the same stream.
            if (!line.StartsWith(subject, StringComparison.OrdinalIgnoreCase) || line.Length <= NameLength)
                continue;
            string name = line[..NameLength].TrimEnd();
            string number = line[NameLength..].Split(' ', StringSplitOptions.RemoveEmptyEntries)[0];
            if (double.TryParse(number, CultureInfo.InvariantCulture, out double value))
                values[name] = Math.Min(value, values.GetValueOrDefault(name, value));
        }
        measuring.WaitForExit();
    }

    /// <summary>Packing everything takes more than a minute of processor time. With this, only what differs is packed again.</summary>
    static void CopyPackedContent(string sources)
    {
        const string jobs = "artifacts/obj/content/jobs";
        var copies = Directory.CreateDirectory(Path.Combine(sources, jobs));
        foreach (string file in Directory.GetFiles(Path.Combine(Root, jobs)))
            File.Copy(file, Path.Combine(copies.FullName, Path.GetFileName(file)));
    }

    static void Publish(string sources, string folder) =>
        Run("dotnet", "publish", Path.Combine(sources, "bench"), "-c", "Release", "-v:q", "-o", folder);

    /// <returns>What the command prints.</returns>
    static string Run(string command, params string[] arguments)
    {
        using var process = Process.Start(new ProcessStartInfo(command, arguments) { RedirectStandardOutput = true })!;
        string output = process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        if (process.ExitCode != 0)
            throw new InvalidOperationException($"{command} {string.Join(' ', arguments)} failed: {output}");
        return output;
    }
}
