namespace Engine.Audio;

/// <summary>A device without output. Sounds still take their time according to the game's clock.</summary>
public class SilentDevice : ISoundDevice
{
    /// <summary>In seconds. After a longer frame, sounds only advance by this time.</summary>
    const double MaxFrameTime = 0.5;

    readonly float[] samples = new float[2 * (int)(MaxFrameTime * Mixer.Rate)];
    Mixer? mixer;
    double pendingTime;

    public void Start(Mixer mixer) => this.mixer = mixer;

    public void Update()
    {
        pendingTime = Math.Min(pendingTime + Clock.UnscaledFrameTime, MaxFrameTime);
        int frames = (int)(pendingTime * Mixer.Rate);
        pendingTime -= (double)frames / Mixer.Rate;
        var mixed = samples.AsSpan(0, 2 * frames);
        mixer!.Mix(mixed);
        Receive(mixed);
    }

    public void Dispose() { }

    protected virtual void Receive(ReadOnlySpan<float> samples) { }
}

/// <summary>Records the samples for tests.</summary>
public sealed class RecordingDevice : SilentDevice
{
    readonly List<float> heard = [];

    /// <summary>Alternating left and right samples. The rate is <see cref="Mixer.Rate"/>.</summary>
    public IReadOnlyList<float> Heard => heard;

    public void Clear() => heard.Clear();

    protected override void Receive(ReadOnlySpan<float> samples) => heard.AddRange(samples);
}
