using System.Collections.Concurrent;
using System.Runtime.ExceptionServices;
using Engine.Display;
using Engine.Scenes;
using Engine.Ui;

namespace Engine.Tests;

/// <summary>
/// The window, GPU, scene and scripts can only be used on one thread, but the test runner moves tests between threads. So test
/// classes that need these join this collection and wrap their tests in <see cref="Run"/>. Each test starts with an empty scene and UI.
/// </summary>
[CollectionDefinition(nameof(EngineThread), DisableParallelization = true)]
public sealed class EngineThread
{
    static readonly BlockingCollection<Action> work = [];

    static EngineThread() => new Thread(Work) { IsBackground = true, Name = nameof(EngineThread) }.Start();

    public static void Run(Action test)
    {
        ExceptionDispatchInfo? failure = null;
        using var done = new ManualResetEventSlim();
        var context = ExecutionContext.Capture()!; // Contains the current test, to which the console's output belongs.
        work.Add(() =>
        {
            try
            {
                try
                {
                    ExecutionContext.Run(context, _ => test(), null);
                }
                finally
                {
                    CloseEverything();
                }
            }
            catch (Exception e)
            {
                failure = ExceptionDispatchInfo.Capture(e);
            }
            finally
            {
                done.Set();
            }
        });
        done.Wait();
        failure?.Throw();
    }

    /// <summary>Otherwise, a button that one test holds down would still be held down in the next.</summary>
    static void CloseEverything()
    {
        Stage.Close();
        World.Clear();
        Screen.Close();
        Clock.Source = new SystemTime();
    }

    static void Work()
    {
        foreach (var test in work.GetConsumingEnumerable())
            test();
    }
}
