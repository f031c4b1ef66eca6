using Engine.Scenes;

namespace Engine.Audio;

public enum PlaybackState
{
    Playing,

    /// <summary>Never used. Without it, the other states would have different numbers, which scripts may use.</summary>
    Sustaining,
    Stopped,

    /// <summary>The sound is still loading.</summary>
    Starting,

    /// <summary>The sound is fading out.</summary>
    Stopping,
}

[ForScripts]
public enum StopMode
{
    AllowFadeout,
    Immediate,
}

/// <summary>An event that is playing or can be started. It doesn't have to be released.</summary>
public sealed class SoundInstance
{
    /// <summary>
    /// In seconds. Sounds that take longer to load are skipped, because they would no longer match the action, and several
    /// delayed sounds could start at once.
    /// </summary>
    const double MaxLoadingTime = 0.3;

    readonly BankEvent source;
    readonly float[] parameters;
    Task<Clip>? clip;
    Voice? voice;
    Transform? emitter;
    float volume = 1;
    double startTime;
    double requestTime;
    bool loading;
    bool stopping;

    internal SoundInstance(BankEvent source)
    {
        this.source = source;
        parameters = [.. source.Parameters.Select(parameter => parameter.Start)];
    }

    public PlaybackState State => this switch
    {
        { loading: true } => PlaybackState.Starting,
        { voice: null or { Ended: true } } => PlaybackState.Stopped,
        { stopping: true } => PlaybackState.Stopping,
        _ => PlaybackState.Playing,
    };

    /// <summary>Whether this is a loop that is still loading, for example music.</summary>
    internal bool IsAwaitedLoop => loading && source.Text.Loop;

    internal VolumeGroup Group => source.Group;

    /// <summary>The volume of this instance. Multiplied with the volumes of its event and group.</summary>
    public float Volume
    {
        get => volume;
        set => volume = float.IsFinite(value) ? Math.Max(value, 0) : 0;
    }

    /// <summary>Whether playback is paused.</summary>
    public bool Paused { get; set; }

    /// <summary>Makes the sound come from an object in the scene. Otherwise, it is equally loud everywhere.</summary>
    public void Place(Transform emitter) => this.emitter = emitter;

    /// <summary>Starts playback at the end of the frame.</summary>
    /// <param name="startTime">The start position in seconds.</param>
    public void Start(double startTime = 0)
    {
        this.startTime = startTime;
        voice?.Stop(StopMode.Immediate);
        (voice, clip, loading, stopping) = (null, null, source.TryRequest(), false);
        Speakers.Add(this);
    }

    public void Stop(StopMode mode)
    {
        // Release music that is still being generated.
        if (loading)
            clip = null;
        (loading, stopping) = (false, true);
        voice?.Stop(mode);
    }

    /// <summary>Sets a parameter. A parameter that selects the clip takes effect at the next start.</summary>
    /// <returns>False if the event has no such parameter.</returns>
    public bool SetParameter(string name, float value)
    {
        int index = Array.FindIndex(source.Parameters, parameter => parameter.Name == name);
        if (index < 0 || !float.IsFinite(value))
            return false;
        parameters[index] = value;
        return true;
    }

    /// <summary>Called once per frame.</summary>
    /// <returns>False if the sound has ended.</returns>
    internal bool Update(Mixer mixer)
    {
        if (loading)
            TryStart(mixer);
        else if (voice is { Ended: false })
            UpdateVoice(voice);
        return loading || voice is { Ended: false };
    }

    void TryStart(Mixer mixer)
    {
        if (clip == null)
            (clip, requestTime) = (source.Choose(GetClipIndex()).Load(), Clock.RealTime);
        if (!clip.IsCompleted)
            return;
        loading = false;
        if (!source.Text.Loop && Clock.RealTime - requestTime > MaxLoadingTime)
            return;
        voice = new Voice(clip.Result, source.Text, startTime);
        UpdateVoice(voice);
        mixer.Add(voice);
    }

    float? GetClipIndex()
    {
        int index = Array.FindIndex(source.Parameters, parameter => parameter.ChoosesClip);
        return index < 0 ? null : parameters[index];
    }

    void UpdateVoice(Voice voice)
    {
        float currentVolume = volume * source.Text.Volume * source.Group.Volume;
        float speed = 1;
        for (int i = 0; i < parameters.Length; i++)
        {
            currentVolume *= source.Parameters[i].VolumeAt(parameters[i]);
            speed *= source.Parameters[i].PitchAt(parameters[i]);
        }
        var (left, right) = emitter != null && source.Text.Reach > 0 && SoundListener.Current is { } listener
            ? listener.VolumeAt(emitter.Position, source.Text.Reach)
            : (1, 1);
        voice.Set(left * currentVolume, right * currentVolume, speed);
        voice.Paused = Paused;
        voice.FadingSuspended = stopping && source.Text.Loop && Speakers.AwaitsLoop(source.Group);
    }
}
