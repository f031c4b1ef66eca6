/*
 * Interpolates a Vector4 from start to end and reports each new value to a callback, which does
 * the actual setting. The To methods put a running tween into a shared static list, and the Set
 * and On methods configure it by chaining. Update advances the list once per call, then drops the
 * tweens that no longer run. Ending a tween therefore only clears Running; the list itself shrinks
 * nowhere else, so callbacks can start or kill tweens while it is being walked.
 */
using System.Numerics;

namespace Engine.Ui;

/// <summary>Changes up to four numbers over time.</summary>
[ForScripts]
public sealed class GTween
{
    static readonly List<GTween> active = [];

    readonly Vector4 start;
    readonly Vector4 end;
    readonly float duration;
    float elapsed;
    float delay;
    /// <summary>
    /// Counts the runs after the first, so a tween has repeat + 1 runs. A negative value never
    /// finishes.
    /// </summary>
    int repeat;
    bool backAndForth;
    Ease ease = Ease.QuadOut;
    Action<GTween>? onUpdate;
    Action<GTween>? onComplete;

    GTween(Vector4 start, Vector4 end, float duration)
    {
        (this.start, this.end, this.duration) = (start, end, duration);
        Vector = start;
    }

    /// <summary>
    /// Includes tweens that have ended since the last removal in Update.
    /// </summary>
    public static int Count => active.Count;

    /// <summary>The current value.</summary>
    public float Value => Vector.X;

    public Vector2 Point => new(Vector.X, Vector.Y);

    public Vector4 Vector { get; private set; }

    /// <summary>
    /// The changed object, by which the tween can be found. If it is a <see cref="GObject"/>, disposing it ends the tween.
    /// </summary>
    public object? Target { get; private set; }

    public string? Property { get; private set; }

    public bool Running { get; private set; }

    public static GTween To(float start, float end, float duration) =>
        To(new Vector4(start, 0, 0, 0), new Vector4(end, 0, 0, 0), duration);

    public static GTween To(Vector2 start, Vector2 end, float duration) =>
        To(new Vector4(start, 0, 0), new Vector4(end, 0, 0), duration);

    public static GTween To(Vector4 start, Vector4 end, float duration)
    {
        var tween = new GTween(start, end, duration) { Running = true };
        active.Add(tween);
        return tween;
    }

    /// <summary>
    /// The delay is passed as the duration of a tween from 0 to 0, so OnComplete fires when it has
    /// passed. An infinite delay never fires.
    /// </summary>
    public static GTween DelayedCall(float delay, Action<GTween> callback) => To(0, 0, delay).OnComplete(callback);

    /// <param name="property">Null finds any tween of the target.</param>
    public static GTween? Find(object target, string? property = null)
    {
        foreach (var tween in active)
        {
            if (tween.Running && tween.Target == target && (property == null || tween.Property == property))
                return tween;
        }
        return null;
    }

    /// <param name="complete">Whether to jump to the end and call the callbacks.</param>
    public static void KillAll(object target, bool complete = false)
    {
        // Kill may run callbacks that add tweens, which would break a foreach. Walking backwards
        // also leaves those new tweens alone, because they are appended behind the index.
        for (int i = active.Count - 1; i >= 0 && i < active.Count; i--)
        {
            if (active[i].Target == target)
                active[i].Kill(complete);
        }
    }

    public GTween SetTarget(object target, string? property = null)
    {
        (Target, Property) = (target, property);
        return this;
    }

    public GTween SetEase(Ease how)
    {
        ease = how;
        return this;
    }

    public GTween SetDelay(float seconds)
    {
        delay = seconds;
        return this;
    }

    /// <param name="times">The number of repetitions after the first run, or -1 for endless repetition.</param>
    /// <param name="yoyo">Whether every second run goes backwards.</param>
    public GTween SetRepeat(int times, bool yoyo = false)
    {
        (repeat, backAndForth) = (times, yoyo);
        return this;
    }

    public GTween OnUpdate(Action<GTween> callback)
    {
        onUpdate = callback;
        return this;
    }

    public GTween OnComplete(Action<GTween> callback)
    {
        onComplete = callback;
        return this;
    }

    public void Kill(bool complete = false)
    {
        if (!Running)
            return;
        Running = false;
        if (!complete)
            return;
        // An odd number of repetitions back and forth ends at the start: with repeat 1, the second
        // run returns there. An endless tween has -1 % 2 == -1 and so jumps to the end.
        Vector = backAndForth && repeat % 2 == 1 ? start : end;
        Invoke(onUpdate);
        Invoke(onComplete);
    }

    internal static void Update(float deltaTime)
    {
        // Tweens that callbacks add start in the next frame.
        int count = active.Count;
        for (int i = 0; i < count; i++)
            active[i].Advance(deltaTime);
        if (count > 0)
            active.RemoveAll(static tween => !tween.Running);
    }

    void Advance(float deltaTime)
    {
        if (!Running)
            return;
        // The callbacks are skipped here, as they would probably touch the disposed object.
        if (Target is GObject { Disposed: true })
        {
            Running = false;
            return;
        }
        elapsed += deltaTime;
        float time = elapsed - delay;
        if (time < 0)
            return;
        // With duration 2, three seconds after the delay give 1.5 runs. A duration of 0 counts as
        // all runs at once, which also avoids dividing by zero.
        float runs = duration > 0 ? time / duration : repeat + 1;
        bool done = repeat >= 0 && runs >= repeat + 1;
        // When done, the last run is number repeat and its progress is 1. Deriving both from runs
        // would give the start of a run that doesn't exist.
        int completedRuns = done ? repeat : (int)runs;
        float progress = done ? 1 : runs - completedRuns;
        if (backAndForth && completedRuns % 2 == 1)
            progress = 1 - progress;
        Vector = start + (end - start) * ease.At(progress);
        Invoke(onUpdate);
        // The update callback may have killed the tween or thrown an exception, and then
        // completion isn't reported.
        if (!done || !Running)
            return;
        // Cleared before the callback, so that Find no longer returns this tween there.
        Running = false;
        Invoke(onComplete);
    }

    void Invoke(Action<GTween>? callback)
    {
        try
        {
            callback?.Invoke(this);
        }
        catch (Exception e)
        {
            // Stops a failing callback from being called again in each frame, and lets Update go
            // on with the other tweens.
            Running = false;
            Log.Error("A tween's callback failed", e);
        }
    }
}
