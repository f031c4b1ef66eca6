using System.Diagnostics;
using System.Runtime.InteropServices;
using System.Text.Json;
using Engine;
using Engine.Display;
using Game;

namespace Play;

/// <summary>
/// Records a session, or plays recorded ones back. Each begins with nothing on the disk, in a folder of its own: a recording
/// knows what its player did, but not what was there before.
/// </summary>
static class SessionCommand
{
    /// <summary>Plays the next recording of a folder: a client is one per process.</summary>
    public const string NextRun = "--replay-next";

    const string Loop = "--loop";
    const string Unseen = "--unseen";

    public static int Record(string file) => InFreshFolder(folder =>
    {
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, EndGame);
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, EndGame);
        try
        {
            return Play(folder);
        }
        finally
        {
            // A session in which the client failed is worth most.
            if (GameApp.bInitialed)
                GKATManager.Instance.WriteRecording(Path.GetFullPath(file));
        }
    });

    public static int Replay(string[] arguments) => InFreshFolder(folder =>
    {
        Folders.Persistent = folder;
        Directory.CreateDirectory(GKATManager.Folder);
        var recordings = new List<string>();
        foreach (string file in arguments.Where(argument => argument is not (Loop or Unseen)))
        {
            recordings.Add(Path.Combine(GKATManager.Folder, $"AutoTest-{recordings.Count}"));
            File.Copy(file, recordings[^1]);
        }
        GKATManager.Instance.Choose(recordings, arguments.Contains(Loop) ? SimulateMode.Loop : SimulateMode.Once);
        int result = 0;
        while (result == 0 && GKATManager.TakeNextRun())
        {
            ForgetRun(folder);
            result = Start([NextRun, folder, .. arguments.Where(argument => argument == Unseen)]);
        }
        return result;
    });

    /// <summary>One run of the client, which records or plays as its folder says.</summary>
    /// <param name="unseen">Without a window, and as fast as the machine can.</param>
    public static int Play(string folder, bool unseen = false)
    {
        Folders.Persistent = folder;

        // What the desktop keeps for its user is a password of another game.
        Environment.SetEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS", "disabled:");
        var manager = GKATManager.Instance;
        try
        {
            manager.Init();
        }
        catch (JsonException e)
        {
            Console.Error.WriteLine($"This is no recording: {e.Message}");
            return 1;
        }
        Clock.Source = new FrameClock(manager.UtcStart, hurried: unseen);
        manager.Player = input => ((ScriptedWindow)Screen.Window).Enqueue(input);
        GKATSystem.Open();
        return unseen || PlayCommand.OpenWindow(watched: manager.GetState)
            ? PlayCommand.Play(server: null, ending: () => Console.WriteLine(GKATSystem.Describe()))
            : 1;
    }

    /// <summary>As the player does who closes the window.</summary>
    static void EndGame(PosixSignalContext signal)
    {
        signal.Cancel = true;
        MainThread.Post(GameLoop.Quit);
    }

    static int Start(string[] arguments)
    {
        // The program may be one file or be run by "dotnet".
        string program = Environment.ProcessPath!;
        if (Path.GetFileNameWithoutExtension(program) == "dotnet")
            arguments = [Environment.GetCommandLineArgs()[0], .. arguments];
        using var run = Process.Start(program, arguments);
        run.WaitForExit();
        return run.ExitCode;
    }

    /// <summary>Leaves nothing but the recordings.</summary>
    static void ForgetRun(string folder)
    {
        foreach (string old in Directory.EnumerateFileSystemEntries(folder).Where(old => old != GKATManager.Folder))
        {
            if (Directory.Exists(old))
                Directory.Delete(old, recursive: true);
            else
                File.Delete(old);
        }
    }

    static int InFreshFolder(Func<string, int> run)
    {
        string folder = Directory.CreateTempSubdirectory("tovrin-").FullName;
        try
        {
            return run(folder);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Console.Error.WriteLine(e.Message);
            return 1;
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }
}
