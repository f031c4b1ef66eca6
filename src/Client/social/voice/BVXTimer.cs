using System.Collections;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>Timers for scripts that control voice chat. They stop when the scene is unloaded.</summary>
[ForScripts]
public sealed class BVXTimer : Component
{
    readonly Dictionary<int, Routine> tasks = [];

    public static BVXTimer GetInstance() =>
        Singletons.Find<BVXTimer>() is { Alive: true } existing
            ? existing
            : Singletons.Put(new SceneObject("CorvelMobileGaming_BVXTimer").Add<BVXTimer>());

    public void StartTimer(float seconds, Action callback) => StartRoutine(Run(seconds, callback, repeats: false));

    /// <param name="id">0 for a timer that runs once. With any other id, it repeats until <see cref="StopTimer"/>.</param>
    public void StartTimer(int id, float seconds, Action callback)
    {
        if (id == 0)
            StartTimer(seconds, callback);
        else
            tasks[id] = StartRoutine(Run(seconds, callback, repeats: true));
    }

    public void StopTimer(int id)
    {
        if (tasks.Remove(id, out var task))
            task.Stop();
    }

    static IEnumerator Run(float seconds, Action callback, bool repeats)
    {
        do
        {
            yield return new WaitSeconds(seconds);
            callback();
        }
        while (repeats);
    }
}
