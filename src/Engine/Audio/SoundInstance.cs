using Engine.Scenes;

namespace Engine.Audio;

public enum PlaybackState
{
    Playing,

    /// <summary>Held at a point until the game lets it go on; no event of ours does so.</summary>
    Sustaining,
    Stopped,

    /// <summary>Asked for, but not to be heard yet.</summary>
    Starting,

    /// <summary>Fading out.</summary>
    Stopping,
}

[ForScripts]
public enum StopMode
{
    AllowFadeout,
    Immediate,
}

/// <summary>An event that was started, or will be. Nobody has to release it: it plays to its end and is gone.</summary>
public sealed class SoundInstance
{
    /// <summary>Seconds after which a busy machine leaves a sound out: what belongs to it is over, and all that waited would come at once.</summary>
    const double MostWait = 0.3;

    readonly BankEvent source;
    readonly float[] parameters;
    Task<Clip>? clip;
    Voice? voice;
    Transform? place;
    float volume = 1;
    double from;
    double wantedSince;
    bool waiting;
    bool stopping;

    internal SoundInstance(BankEvent source)
    {
        this.source = source;
        parameters = [.. source.Parameters.Select(parameter => parameter.Start)];
    }

    public PlaybackState State => this switch
    {
        { waiting: true } => PlaybackState.Starting,
        { voice: null or { Ended: true } } => PlaybackState.Stopped,
        { stopping: true } => PlaybackState.Stopping,
        _ => PlaybackState.Playing,
    };

    /// <summary>Music takes a while to be made.</summary>
    internal bool IsAwaitedLoop => waiting && source.Text.Loop;

    internal VolumeGroup Group => source.Group;

    /// <summary>Its own, beside those of its event and group.</summary>
    public float Volume
    {
        get => volume;
        set => volume = float.IsFinite(value) ? Math.Max(value, 0) : 0;
    }

    /// <summary>Silent until it goes on from where it was.</summary>
    public bool Paused { get; set; }

    /// <summary>What in the scene it comes from, wherever that goes; without it, it is heard everywhere alike.</summary>
    public void Place(Transform source) => place = source;

    /// <summary>Plays it; it is heard from the end of this frame on.</summary>
    /// <param name="from">Seconds from its beginning.</param>
    public void Start(double from = 0)
    {
        this.from = from;
        voice?.Stop(StopMode.Immediate);
        (voice, clip, waiting, stopping) = (null, null, source.Ask(), false);
        Speakers.Add(this);
    }

    public void Stop(StopMode mode)
    {
        // Music that nobody heard yet need not stay in memory.
        if (waiting)
            clip = null;
        (waiting, stopping) = (false, true);
        voice?.Stop(mode);
    }

    /// <summary>A parameter that chooses the clip does so for the next start.</summary>
    /// <returns>False when the event knows no such parameter.</returns>
    public bool SetParameter(string name, float value)
    {
        int index = Array.FindIndex(source.Parameters, parameter => parameter.Name == name);
        if (index < 0 || !float.IsFinite(value))
            return false;
        parameters[index] = value;
        return true;
    }

    /// <summary>Each frame.</summary>
    /// <returns>False when it is over.</returns>
    internal bool Update(Mixer mixer)
    {
        if (waiting)
            TryBegin(mixer);
        else if (voice is { Ended: false })
            Adjust(voice);
        return waiting || voice is { Ended: false };
    }

    void TryBegin(Mixer mixer)
    {
        if (clip == null)
            (clip, wantedSince) = (source.Choose(WantedClip()).Load(), Clock.RealTime);
        if (!clip.IsCompleted)
            return;
        waiting = false;
        if (!source.Text.Loop && Clock.RealTime - wantedSince > MostWait)
            return;
        voice = new Voice(clip.Result, source.Text, from);
        Adjust(voice);
        mixer.Add(voice);
    }

    float? WantedClip()
    {
        int index = Array.FindIndex(source.Parameters, parameter => parameter.ChoosesClip);
        return index < 0 ? null : parameters[index];
    }

    void Adjust(Voice voice)
    {
        float loud = volume * source.Text.Volume * source.Group.Volume;
        float speed = 1;
        for (int i = 0; i < parameters.Length; i++)
        {
            loud *= source.Parameters[i].VolumeAt(parameters[i]);
            speed *= source.Parameters[i].PitchAt(parameters[i]);
        }
        var (left, right) = place != null && source.Text.Reach > 0 && SoundListener.Current is { } listener
            ? listener.Hear(place.Position, source.Text.Reach)
            : (1, 1);
        voice.Set(left * loud, right * loud, speed);
        voice.Paused = Paused;
        voice.Lingers = stopping && source.Text.Loop && Speakers.AwaitsLoop(source.Group);
    }
}
