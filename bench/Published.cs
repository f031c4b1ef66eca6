using System.Diagnostics;

namespace Bench;

/// <summary>The build that players get, with which all is measured: what is compiled while it runs would count else.</summary>
static class Published
{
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

    public static void WriteTo(string folder)
    {
        string[] arguments = ["publish", Path.Combine(Root, "bench"), "-c", "Release", "-v:q", "-o", folder];
        using var publishing = Process.Start(new ProcessStartInfo("dotnet", arguments) { RedirectStandardOutput = true })!;
        string said = publishing.StandardOutput.ReadToEnd();
        publishing.WaitForExit();
        if (publishing.ExitCode != 0)
            throw new InvalidOperationException($"The game can't be published: {said}");
    }
}
