/*
 * Plays a timeline of steps read from a UI node, each of which changes a property, plays a sound
 * or calls a hook. Play stops any current run and calls Start, which turns each step into a GTween
 * and adds one more that calls Complete at the end. Complete either starts the next run or reports
 * the end. The running list holds the tweens of the current run so that Stop can kill them.
 */
namespace Engine.Ui;

/// <summary>An animation of a component and its children, with sounds and callbacks.</summary>
[ForScripts]
public sealed class Transition
{
    readonly GComponent owner;
    readonly List<Step> steps = [];
    readonly Dictionary<string, Action> hooks = [];
    readonly List<GTween> running = [];
    Action? onComplete;
    int runsLeft;

    internal Transition(GComponent owner, UINode node)
    {
        this.owner = owner;
        Name = node.Text("name");
        AutoPlay = node.Flag("auto");
        foreach (var child in node.Children)
            steps.Add(new Step(child));
    }

    public string Name { get; }

    /// <summary>Whether the transition plays when the component appears.</summary>
    public bool AutoPlay { get; set; }

    public bool Playing { get; private set; }

    /// <summary>The time until the last change ends, in seconds. Infinite if a change repeats endlessly.</summary>
    public float Duration => steps.Count == 0 ? 0 : steps.Max(step => step.End);

    /// <param name="times">The number of times to play, or -1 to play until stopped.</param>
    public void Play(Action? completed = null, int times = 1, float delay = 0)
    {
        // Ends a run in progress without calling its callback, which is replaced on the next line.
        Stop();
        (Playing, onComplete, runsLeft) = (true, completed, times);
        Start(delay);
    }

    /// <param name="setToComplete">Whether to apply the final values.</param>
    /// <param name="callBack">Whether to call the callback of <see cref="Play"/>.</param>
    public void Stop(bool setToComplete = false, bool callBack = false)
    {
        if (!Playing)
            return;
        Playing = false;
        // Kill without completing calls no callbacks, so nothing can change the list during this
        // loop.
        foreach (var tween in running)
            tween.Kill();
        running.Clear();
        if (setToComplete)
        {
            // Steps are applied in file order, so the last one wins if several change the same
            // property. Hooks and sounds that are still due are skipped.
            foreach (var step in steps)
                Finish(step);
        }
        if (callBack)
            onComplete?.Invoke();
    }

    /// <summary>Sets a callback for a label of the timeline.</summary>
    public void SetHook(string label, Action callback) => hooks[label] = callback;

    void Start(float delay)
    {
        running.Clear();
        foreach (var step in steps)
            running.Add(StartStep(step, delay + step.At));
        // Added after the steps, so when both are due in the same frame, the final values are set
        // before Complete runs. If a step repeats endlessly, Duration is infinite and this tween
        // never completes; the transition then plays until Stop.
        running.Add(GTween.DelayedCall(delay + Duration, _ => Complete()).SetTarget(owner));
    }

    GTween StartStep(Step step, float delay)
    {
        // Besides sounds and hooks, this catches changes whose property is unknown or whose target
        // child isn't found. They set nothing.
        if (step.Property == null || Target(step) is not { } target)
            return GTween.DelayedCall(delay, _ => Trigger(step)).SetTarget(owner);
        // Such a change is a single jump to the final value once the delay has passed; From, Ease
        // and Repeat have no effect on it.
        if (!step.Property.Smooth || step.Length <= 0)
            return GTween.DelayedCall(delay, _ => step.Property.Set(target, step.To)).SetTarget(owner);
        // Without From, the value is read now, when the run starts, and not when the delay ends.
        var from = step.From ?? step.Property.Get(target);
        // The start value shows at once, even during the delay, because a tween doesn't call
        // OnUpdate until its delay is over.
        if (step.From != null)
            step.Property.Set(target, from);
        // The tween belongs to the target, so disposing the target ends it. It has no property
        // name, so a Gear, which searches by name, doesn't find it.
        return GTween.To(from.Numbers, step.To.Numbers, step.Length).SetDelay(delay).SetEase(step.Ease)
            .SetRepeat(step.Repeat, step.Yoyo).SetTarget(target)
            .OnUpdate(now => step.Property.Set(target, new UIValue(now.Vector)));
    }

    void Trigger(Step step)
    {
        if (step.Sound.Length > 0)
            UIHost.Current.PlaySound(step.Sound, step.Volume);
        if (hooks.TryGetValue(step.Label, out var hook))
            hook();
    }

    void Finish(Step step)
    {
        // A step that goes back and forth with an odd Repeat ends where it began, hence From.
        if (step.Property != null && Target(step) is { } target)
            step.Property.Set(target, step.Yoyo && step.Repeat % 2 == 1 ? step.From ?? step.To : step.To);
    }

    void Complete()
    {
        // With 3 times, the counter drops to 2 and 1, which start new runs, and then to 0, which
        // ends. Negative values aren't counted down.
        if (runsLeft < 0 || --runsLeft > 0)
        {
            Start(delay: 0);
            return;
        }
        // Reset before the callback, so that it can call Play again without its new run being
        // cleared.
        Playing = false;
        running.Clear();
        onComplete?.Invoke();
    }

    GObject? Target(Step step) => step.Target.Length == 0 ? owner : owner.GetChild(step.Target);

    /// <summary>A "change" of a property, a "sound", or a "hook" with a label, as UI files call them.</summary>
    sealed class Step
    {
        public readonly float At;
        public readonly float Length;
        public readonly string Target;
        public readonly UIProperty? Property;
        public readonly UIValue? From;
        public readonly UIValue To;
        public readonly Ease Ease;
        public readonly int Repeat;
        public readonly bool Yoyo;
        public readonly string Label;
        public readonly string Sound;
        public readonly float Volume;

        /// <summary>
        /// A step at 0.5 for 2 seconds with Repeat 1 ends at 0.5 + 2 * 2 = 4.5.
        /// </summary>
        public float End => Repeat < 0 ? float.PositiveInfinity : At + Length * (Repeat + 1);

        public Step(UINode node)
        {
            At = node.Number("at");
            Length = node.Number("for");
            Target = node.Text("target");
            Ease = node.Choice("ease", Ease.QuadOut);
            Repeat = (int)node.Number("repeat");
            Yoyo = node.Flag("yoyo");
            Label = node.Text("label");
            Sound = node.Text("sound");
            Volume = node.Number("volume", 1);
            // Property stays null for sounds and hooks, which makes StartStep trigger them. To is
            // then unset and isn't read.
            if (!node.Has("property"))
                return;
            Property = UIProperty.Find(node.Text("property"));
            if (Property == null)
                return;
            To = Property.Parse(node.Text("to"));
            if (node.Has("from"))
                From = Property.Parse(node.Text("from"));
        }
    }
}
