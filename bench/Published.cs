using System.Diagnostics;

namespace Bench;

/// <summary>Publishes the benchmarks like the game. In a normal build, just-in-time compilation would be measured too.</summary>
static class Published
{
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

    public static void WriteTo(string folder)
    {
        string[] arguments = ["publish", Path.Combine(Root, "bench"), "-c", "Release", "-v:q", "-o", folder];
        using var publishing = Process.Start(new ProcessStartInfo("dotnet", arguments) { RedirectStandardOutput = true })!;
        string output = publishing.StandardOutput.ReadToEnd();
        publishing.WaitForExit();
        if (publishing.ExitCode != 0)
            throw new InvalidOperationException($"The game can't be published: {output}");
    }
}
