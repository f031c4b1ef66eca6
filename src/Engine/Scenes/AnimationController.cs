namespace Engine.Scenes;

/// <summary>Moves parts of its object as keys say, in states that are played by name or reached by triggers.</summary>
[ForScripts]
public sealed class AnimationController : Component
{
    readonly List<(AnimationTrack Track, Transform Target)> targets = [];
    AnimationState? current;
    bool moving;
    float time;

    /// <summary>The first one plays from the start.</summary>
    public List<AnimationState> States { get; set; } = [];

    /// <summary>The ways between the states.</summary>
    public List<AnimationTrigger> Triggers { get; set; } = [];

    /// <summary>The name of the state that plays, or whose last key holds.</summary>
    public string State => current?.Name ?? "";

    /// <summary>Begins a state at once. An unknown name is an error in the log.</summary>
    public void Play(string state)
    {
        var found = States.Find(known => known.Name == state);
        if (found == null)
            Log.Error($"\"{Object.Name}\" has no animation state \"{state}\"");
        else
            Begin(found);
    }

    /// <summary>Follows the first trigger of that name that leads on from the present state, if any does.</summary>
    public void SetTrigger(string trigger)
    {
        bool known = false;
        foreach (var found in Triggers)
        {
            if (found.Name != trigger)
                continue;
            known = true;
            if (found.From != "" && found.From != State || found.To == State)
                continue;
            Play(found.To);
            return;
        }
        if (!known)
            Log.Error($"\"{Object.Name}\" has no animation trigger \"{trigger}\"");
    }

    protected override void OnWake()
    {
        if (States.Count > 0)
            Begin(States[0]);
    }

    protected override void OnFrame()
    {
        if (!moving || current == null)
            return;
        time += Clock.FrameTime;
        float length = current.Length;
        if (current.Loops && length > 0)
            time %= length;
        Show();
        if (current.Loops || time < length)
            return;
        moving = false;
        if (current.Next != "")
            Play(current.Next);
    }

    void Begin(AnimationState state)
    {
        (current, moving, time) = (state, true, 0);
        targets.Clear();
        foreach (var track in state.Tracks)
        {
            var target = track.Path == "" ? Transform : Transform.Find(track.Path);
            if (target != null)
                targets.Add((track, target));
            else
                Log.Error($"\"{Object.Name}\" has no part \"{track.Path}\" to animate");
        }
        Show();
    }

    void Show()
    {
        // What is shown or hidden may answer by playing another state.
        for (int i = 0; i < targets.Count; i++)
        {
            var (track, target) = targets[i];
            if (target.Object.Alive)
                track.Apply(target, time);
        }
    }
}

/// <summary>A movement with a name.</summary>
[ForScripts]
public sealed class AnimationState
{
    public string Name { get; set; } = "";

    public bool Loops { get; set; }

    /// <summary>The state that follows at its end; without one its last keys hold.</summary>
    public string Next { get; set; } = "";

    public List<AnimationTrack> Tracks { get; set; } = [];

    public float Length
    {
        get
        {
            float length = 0;
            foreach (var track in Tracks)
                length = Math.Max(length, track.Curve.Length);
            return length;
        }
    }
}

/// <summary>A way from one state to another.</summary>
/// <param name="From">Empty is any state.</param>
public sealed record AnimationTrigger(string Name, string To, string From = "");
