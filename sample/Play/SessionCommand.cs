using System.Diagnostics;
using System.Runtime.InteropServices;
using System.Text.Json;
using Engine;
using Engine.Display;
using Game;

namespace Play;

/// <summary>
/// Records sessions and plays them back. Each session starts without saved games, because recordings don't contain them.
/// </summary>
static class SessionCommand
{
    /// <summary>The option for a new process that plays the next run. A client can't start twice in the same process.</summary>
    public const string NextRun = "--next-run";

    const string Loop = "--loop";
    const string Unseen = "--unseen";

    /// <summary>Keeps all recordings in one folder. F12 opens a window in which testers play them back or delete them.</summary>
    public static int Record()
    {
        Folders.Persistent = Path.Combine(Folders.Persistent, "Sessions");
        GKATManager.Instance.RecordNextRun();
        return Run();
    }

    public static int Record(string file) => InNewFolder(() =>
    {
        // Fail now rather than after the session.
        File.Open(file, FileMode.Append).Dispose();
        GKATManager.Instance.RecordNextRun();
        try
        {
            return Run();
        }
        finally
        {
            if (File.Exists(GKATManager.Instance.CurrentFile))
                File.Copy(GKATManager.Instance.CurrentFile, file, overwrite: true);
        }
    });

    public static int Replay(string[] arguments) => InNewFolder(() =>
    {
        Directory.CreateDirectory(GKATManager.Folder);
        var recordings = new List<string>();
        foreach (string file in arguments.Where(argument => argument is not (Loop or Unseen)))
        {
            recordings.Add(Path.Combine(GKATManager.Folder, $"AutoTest-{recordings.Count}-{Path.GetFileName(file)}"));
            File.Copy(file, recordings[^1]);
        }
        GKATManager.Instance.Choose(recordings, arguments.Contains(Loop) ? SimulateMode.Loop : SimulateMode.Once);
        return Run(arguments.Contains(Unseen));
    });

    /// <summary>Plays the next run of a series, in the process that was started for it.</summary>
    public static int PlayNextRun(string folder, bool unseen)
    {
        Folders.Persistent = folder;
        return Play(unseen);
    }

    /// <summary>Records a session or plays recordings back. Testers may choose what comes next.</summary>
    static int Run(bool unseen = false)
    {
        int result = 0;
        for (int run = 1; result == 0 && GKATManager.TakeNextRun(); run++)
        {
            DeleteLastRun();
            result = run == 1 ? Play(unseen) : Start(unseen ? [NextRun, Folders.Persistent, Unseen] : [NextRun, Folders.Persistent]);
        }
        return result;
    }

    /// <param name="unseen">Whether to play without a window, as fast as possible.</param>
    static int Play(bool unseen)
    {
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, EndGame);
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, EndGame);

        // Otherwise, the game would find the password of the player's normal game in the desktop's password store.
        Environment.SetEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS", "disabled:");
        var manager = GKATManager.Instance;
        try
        {
            manager.Init();
        }
        catch (JsonException e)
        {
            Console.Error.WriteLine($"This file isn't a valid recording: {e.Message}");
            return 1;
        }
        if (!unseen && !PlayCommand.OpenWindow(isReplay: manager.GetState))
            return 1;
        Clock.Source = new FrameClock(manager.UtcStart, hurried: unseen);
        manager.InputHandler = input => ((ScriptedWindow)Screen.Window).Enqueue(input);
        GKATSystem.Open();
        try
        {
            using var world = new SharedWorld();
            return PlayCommand.Play(world, ending: static () => Console.WriteLine(GKATSystem.Describe()));
        }
        finally
        {
            // GetState is true during a replay. New recordings are also saved after a crash, when they are most useful.
            if (!manager.GetState)
                manager.WriteRecording();
        }
    }

    /// <summary>Does the same as closing the window.</summary>
    static void EndGame(PosixSignalContext signal)
    {
        signal.Cancel = true;
        MainThread.Post(GameLoop.Quit);
    }

    static int Start(string[] arguments)
    {
        // The program is either a single file or run by "dotnet".
        string program = Environment.ProcessPath!;
        if (Path.GetFileNameWithoutExtension(program) == "dotnet")
            arguments = [Environment.GetCommandLineArgs()[0], .. arguments];
        using var run = Process.Start(program, arguments);

        // Ctrl+C also reaches the new process, but SIGTERM only reaches this one.
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, static signal => signal.Cancel = true);
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, signal =>
        {
            signal.Cancel = true;
            run.Kill();
        });
        run.WaitForExit();
        return run.ExitCode;
    }

    /// <summary>Deletes everything except the recordings.</summary>
    static void DeleteLastRun()
    {
        foreach (string old in Directory.EnumerateFileSystemEntries(Folders.Persistent).Where(old => old != GKATManager.Folder))
        {
            if (Directory.Exists(old))
                Directory.Delete(old, recursive: true);
            else
                File.Delete(old);
        }
    }

    internal static int InNewFolder(Func<int> run)
    {
        string folder = Folders.Persistent = Directory.CreateTempSubdirectory("tovrin-").FullName;
        try
        {
            return run();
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
