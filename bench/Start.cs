using System.Diagnostics;

namespace Bench;

/// <summary>How long a player waits after opening the game, measured with the build that players get.</summary>
static class Start
{
    const int Runs = 5;

    public static readonly Budget[] Budgets =
        [new("start: from the process to the login window, published", 1500, "ms", Measure)];

    static void Publish(string folder)
    {
        string game = Path.Combine(Root, "sample", "Play");
        string[] arguments = ["publish", game, "-c", "Release", "-v:q", "-o", folder];
        using var publishing = Process.Start(new ProcessStartInfo("dotnet", arguments) { RedirectStandardOutput = true })!;
        string said = publishing.StandardOutput.ReadToEnd();
        publishing.WaitForExit();
        if (publishing.ExitCode != 0)
            throw new InvalidOperationException($"The game can't be published: {said}");
    }

    static double Measure()
    {
        string folder = Directory.CreateTempSubdirectory("start-").FullName;
        try
        {
            Publish(folder);
            var times = new double[Runs];
            for (int i = 0; i < Runs; i++)
                times[i] = Open(folder);
            Array.Sort(times);
            return times[Runs / 2];
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    static string Root
    {
        get
        {
            var folder = new DirectoryInfo(AppContext.BaseDirectory);
            while (!File.Exists(Path.Combine(folder.FullName, "Tovrin.slnx")))
                folder = folder.Parent ?? throw new InvalidOperationException("The sources are not above this program");
            return folder.FullName;
        }
    }

    static double Open(string folder)
    {
        long start = Stopwatch.GetTimestamp();
        using var game = Process.Start(new ProcessStartInfo("dotnet", [Path.Combine(folder, "Play.dll")])
        {
            RedirectStandardOutput = true,
            Environment =
            {
                ["SDL_VIDEO_DRIVER"] = "offscreen",
                ["SDL_AUDIO_DRIVER"] = "dummy",
                ["XDG_DATA_HOME"] = folder,
            },
        })!;

        // Written once the scripts have opened their first window.
        while (game.StandardOutput.ReadLine() is { } line)
        {
            if (line != "InitialEnd() end")
                continue;
            double time = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            game.Kill();
            game.WaitForExit();
            return time;
        }
        throw new InvalidOperationException("The game ended before it began");
    }
}
