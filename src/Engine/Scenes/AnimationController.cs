namespace Engine.Scenes;

/// <summary>Animates an object and its children. States are played by name or by triggers.</summary>
[ForScripts]
public sealed class AnimationController : Component
{
    readonly List<(AnimationTrack Track, Transform Target)> targets = [];
    AnimationState? current;
    bool playing;
    float time;

    /// <summary>The first state plays at the start.</summary>
    public List<AnimationState> States { get; set; } = [];

    /// <summary>The transitions between states.</summary>
    public List<AnimationTrigger> Triggers { get; set; } = [];

    /// <summary>The name of the current state, which may have ended.</summary>
    public string State => current?.Name ?? "";

    /// <summary>Starts a state immediately. Logs an error if there is no such state.</summary>
    public void Play(string state)
    {
        var found = States.Find(candidate => candidate.Name == state);
        if (found == null)
            Log.Error($"\"{Object.Name}\" has no animation state \"{state}\"");
        else
            Start(found);
    }

    /// <summary>Activates the first trigger with this name that applies to the current state, if there is one.</summary>
    public void SetTrigger(string trigger)
    {
        bool exists = false;
        foreach (var found in Triggers)
        {
            if (found.Name != trigger)
                continue;
            exists = true;
            if (found.From != "" && found.From != State || found.To == State)
                continue;
            Play(found.To);
            return;
        }
        if (!exists)
            Log.Error($"\"{Object.Name}\" has no animation trigger \"{trigger}\"");
    }

    protected override void OnWake()
    {
        if (States.Count > 0)
            Start(States[0]);
    }

    protected override void OnFrame()
    {
        if (!playing || current == null)
            return;
        time += Clock.FrameTime;
        float length = current.Length;
        if (current.Loops && length > 0)
            time %= length;
        Show();
        if (current.Loops || time < length)
            return;
        playing = false;
        if (current.Next != "")
            Play(current.Next);
    }

    void Start(AnimationState state)
    {
        (current, playing, time) = (state, true, 0);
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
        // Activating or deactivating an object may start another state, which changes this list.
        for (int i = 0; i < targets.Count; i++)
        {
            var (track, target) = targets[i];
            if (target.Object.Alive)
                track.Apply(target, time);
        }
    }
}

/// <summary>A named animation.</summary>
[ForScripts]
public sealed class AnimationState
{
    public string Name { get; set; } = "";

    public bool Loops { get; set; }

    /// <summary>The state that follows. If empty, the last values stay.</summary>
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

/// <summary>A transition between two states.</summary>
/// <param name="From">The required current state. Empty means any.</param>
public sealed record AnimationTrigger(string Name, string To, string From = "");
