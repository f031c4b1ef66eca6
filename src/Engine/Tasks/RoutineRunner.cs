using System.Collections;

namespace Engine;

/// <summary>Runs the coroutines of an object once per frame, in the order in which they were started.</summary>
public sealed class RoutineRunner
{
    readonly List<Routine> routines = [];

    public int Count => routines.Count;

    /// <summary>Starts a coroutine. Its first step runs immediately.</summary>
    public Routine Start(IEnumerator steps)
    {
        var routine = new Routine(steps);
        routine.Step();
        if (!routine.Done)
            routines.Add(routine);
        return routine;
    }

    public void Step()
    {
        // Coroutines that were started in this loop have already run their step for this frame.
        int count = routines.Count;
        int kept = 0;

        // A step may stop all coroutines.
        for (int i = 0; i < count && i < routines.Count; i++)
            routines[i].Step();
        for (int i = 0; i < routines.Count; i++)
        {
            if (!routines[i].Done)
                routines[kept++] = routines[i];
        }
        routines.RemoveRange(kept, routines.Count - kept);
    }

    public void StopAll()
    {
        // The finally blocks of a stopped coroutine may start or stop others.
        for (int i = 0; i < routines.Count; i++)
            routines[i].Stop();
        routines.Clear();
    }
}
