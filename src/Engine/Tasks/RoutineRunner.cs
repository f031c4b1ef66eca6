using System.Collections;

namespace Engine;

/// <summary>The stepwise tasks of one owner, stepped once a frame in the order they were started.</summary>
public sealed class RoutineRunner
{
    readonly List<Routine> routines = [];

    public int Count => routines.Count;

    /// <summary>Runs the first step at once.</summary>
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
        // Those started meanwhile have already had their step of this frame.
        int count = routines.Count;
        int kept = 0;

        // A step may stop them all.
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
        // A stopped task may run clean-up code that starts or stops others.
        for (int i = 0; i < routines.Count; i++)
            routines[i].Stop();
        routines.Clear();
    }
}
