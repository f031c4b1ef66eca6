/*
 * Starts the game five times in a row, each time as a new process, and returns the median time
 * until a certain line appears in its output. The runs share one temporary data folder, so later
 * ones find whatever the first has left there. The folder is deleted at the end, even if a run
 * fails.
 */
using System.Diagnostics;

namespace Bench;

/// <summary>The time from opening the game to the login window.</summary>
static class Start
{
    const int Runs = 5;

    public static readonly Budget[] Budgets =
        [new("start: from the process to the login window", 1500, "ms", Measure)];

    static double Measure()
    {
        string home = Directory.CreateTempSubdirectory("start-").FullName;
        try
        {
            var times = new double[Runs];
            for (int i = 0; i < Runs; i++)
                times[i] = Open(home);
            Array.Sort(times);
            return times[Runs / 2];
        }
        finally
        {
            Directory.Delete(home, recursive: true);
        }
    }

    static double Open(string home)
    {
        long start = Stopwatch.GetTimestamp();
        using var game = Process.Start(new ProcessStartInfo("dotnet", [Path.Combine(AppContext.BaseDirectory, "Play.dll")])
        {
            RedirectStandardOutput = true,
            Environment =
            {
                ["SDL_VIDEO_DRIVER"] = "offscreen",
                ["SDL_AUDIO_DRIVER"] = "dummy",
                ["XDG_DATA_HOME"] = home,
            },
        })!;

        // The game prints this line after its scripts have opened the first window.
        while (game.StandardOutput.ReadLine() is { } line)
        {
            if (line != "InitialEnd() end")
                continue;
            // Taken before the game is ended, so that its exit isn't counted.
            double time = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            game.Kill();
            // Kill doesn't wait for the end. Without this, the next run could overlap with this
            // one, or the folder could be deleted while in use.
            game.WaitForExit();
            return time;
        }
        throw new InvalidOperationException("The game quit before the login window opened");
    }
}
