using System.Collections.Concurrent;
using System.Runtime.ExceptionServices;

namespace Engine.Tests;

/// <summary>
/// The window, GPU, scene and scripts can only be used on one thread, but the test runner moves tests between threads. So test
/// classes that need these join this collection and wrap their tests in <see cref="Run"/>.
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
                ExecutionContext.Run(context, _ => test(), null);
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

    static void Work()
    {
        foreach (var test in work.GetConsumingEnumerable())
            test();
    }
}
