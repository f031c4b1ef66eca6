namespace Engine.Ui;

/// <summary>A timeline of changes to a component's children, played by its name.</summary>
[ForScripts]
public sealed class Transition
{
    readonly GComponent owner;
    readonly List<Step> steps = [];
    readonly Dictionary<string, Action> hooks = [];
    readonly List<GTween> running = [];
    Action? onComplete;
    int left;

    internal Transition(GComponent owner, UINode node)
    {
        this.owner = owner;
        Name = node.Text("name");
        AutoPlay = node.Flag("auto");
        foreach (var child in node.Children)
            steps.Add(new Step(child));
    }

    public string Name { get; }

    /// <summary>Plays whenever the component appears.</summary>
    public bool AutoPlay { get; set; }

    public bool Playing { get; private set; }

    /// <summary>Seconds until the last change is over.</summary>
    public float Duration => steps.Count == 0 ? 0 : steps.Max(step => step.At + step.Length);

    /// <param name="times">-1 goes on until it is stopped.</param>
    public void Play(Action? completed = null, int times = 1, float delay = 0)
    {
        Stop();
        (Playing, onComplete, left) = (true, completed, times);
        Start(delay);
    }

    /// <param name="setToComplete">Jump to how it looks at the end.</param>
    /// <param name="callBack">Say that it is complete.</param>
    public void Stop(bool setToComplete = false, bool callBack = false)
    {
        if (!Playing)
            return;
        Playing = false;
        foreach (var tween in running)
            tween.Kill();
        running.Clear();
        if (setToComplete)
        {
            foreach (var step in steps)
                Finish(step);
        }
        if (callBack)
            onComplete?.Invoke();
    }

    /// <summary>Calls back when the timeline reaches a label.</summary>
    public void SetHook(string label, Action callback) => hooks[label] = callback;

    void Start(float delay)
    {
        running.Clear();
        foreach (var step in steps)
            running.Add(Begin(step, delay + step.At));
        running.Add(GTween.DelayedCall(delay + Duration, _ => Complete()).SetTarget(owner));
    }

    GTween Begin(Step step, float delay)
    {
        if (step.Property == null || Target(step) is not { } target)
            return GTween.DelayedCall(delay, _ => Happen(step)).SetTarget(owner);
        if (!step.Property.Smooth || step.Length <= 0)
            return GTween.DelayedCall(delay, _ => step.Property.Set(target, step.To)).SetTarget(owner);
        var from = step.From ?? step.Property.Get(target);
        if (step.From != null)
            step.Property.Set(target, from);
        return GTween.To(from.Numbers, step.To.Numbers, step.Length).SetDelay(delay).SetEase(step.Ease)
            .SetRepeat(step.Repeat, step.Yoyo).SetTarget(target)
            .OnUpdate(now => step.Property.Set(target, new UIValue(now.Vector)));
    }

    void Happen(Step step)
    {
        if (step.Sound.Length > 0)
            UIHost.Current.PlaySound(step.Sound, step.Volume);
        if (hooks.TryGetValue(step.Label, out var hook))
            hook();
    }

    void Finish(Step step)
    {
        if (step.Property != null && Target(step) is { } target)
            step.Property.Set(target, step.Yoyo && step.Repeat % 2 == 1 ? step.From ?? step.To : step.To);
    }

    void Complete()
    {
        if (left < 0 || --left > 0)
        {
            Start(0);
            return;
        }
        Playing = false;
        running.Clear();
        onComplete?.Invoke();
    }

    GObject? Target(Step step) => step.Target.Length == 0 ? owner : owner.GetChild(step.Target);

    /// <summary>One change ("change"), sound ("sound") or label ("hook") on the timeline.</summary>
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
