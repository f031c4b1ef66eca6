/*
 * Collects delayed calls in a waiting list, from which Update takes those whose time has passed.
 * It moves them to a second list before invoking them, so callbacks can add or remove timers
 * without disturbing a loop over the waiting ones. Used entries go to a spare stack, which
 * AddTimer empties before it allocates new ones.
 */
using Engine;

namespace RogueLike;

/// <summary>Calls methods after a delay in game time. Pending calls are dropped when the player leaves the room.</summary>
[NotReplaceable]
public sealed class RoguelikeTimer
{
    const int MaxId = 100_000;

    readonly List<RLTimerData> waiting = [];
    readonly List<RLTimerData> due = [];
    readonly Stack<RLTimerData> spare = [];
    int lastId;

    public delegate void RLTimerCallback(object? param1, object? param2);

    /// <param name="interval">The delay in seconds.</param>
    /// <returns>The id for <see cref="RemoveTimer"/>.</returns>
    public int AddTimer(float interval, RLTimerCallback? callback, object? param1, object? param2)
    {
        // Counting starts again at 1, so 0 is never the id of a timer.
        lastId = lastId > MaxId ? 1 : lastId + 1;
        var timer = spare.TryPop(out var used) ? used : new RLTimerData();
        (timer.Id, timer.End, timer.Callback, timer.Param1, timer.Param2) = (lastId, Clock.GameTime + interval, callback, param1, param2);
        waiting.Add(timer);
        return lastId;
    }

    /// <summary>
    /// Ignores an id that is no longer waiting, for example because its call has already run.
    /// </summary>
    public void RemoveTimer(int id)
    {
        int index = waiting.FindIndex(timer => timer.Id == id);
        if (index < 0)
            return;
        Release(waiting[index]);
        waiting.RemoveAt(index);
    }

    /// <summary>Called each frame.</summary>
    public void Update()
    {
        // Going backwards keeps the remaining indexes valid after RemoveAt. Calls due in the same
        // frame therefore run with the latest added first.
        for (int i = waiting.Count - 1; i >= 0; i--)
        {
            // A delay of 2 added at time 10 ends at 12. A frame at exactly 12 still waits, and the
            // next later one makes the call.
            if (waiting[i].End >= Clock.GameTime)
                continue;
            due.Add(waiting[i]);
            waiting.RemoveAt(i);
        }

        // These timers were removed first, so that a failing one isn't called again.
        foreach (var timer in due)
        {
            try
            {
                timer.Callback?.Invoke(timer.Param1, timer.Param2);
            }
            catch (Exception e)
            {
                Log.Error("A dungeon timer failed", e);
            }
            Release(timer);
        }
        due.Clear();
    }

    /// <summary>
    /// Ids start at 1 again afterwards, so an id from before must not be passed to RemoveTimer.
    /// </summary>
    public void Clear()
    {
        lastId = 0;
        waiting.Clear();
    }

    /// <summary>
    /// Emptying the entry keeps the spare stack from holding on to the callback's objects.
    /// </summary>
    void Release(RLTimerData timer)
    {
        (timer.Callback, timer.Param1, timer.Param2) = (null, null, null);
        spare.Push(timer);
    }

    sealed class RLTimerData
    {
        public int Id { get; set; }

        public double End { get; set; }

        public RLTimerCallback? Callback { get; set; }

        public object? Param1 { get; set; }

        public object? Param2 { get; set; }
    }
}
