namespace Engine.Audio;

/// <summary>A device without speakers: sounds take their time, by the program's clock, but nobody hears them.</summary>
public class SilentDevice : ISoundDevice
{
    /// <summary>A longer pause isn't made up for.</summary>
    const double LongestFrame = 0.5;

    readonly float[] samples = new float[2 * (int)(LongestFrame * Mixer.Rate)];
    Mixer? mixer;
    double owed;

    public void Start(Mixer mixer) => this.mixer = mixer;

    public void Update()
    {
        owed = Math.Min(owed + Clock.UnscaledFrameTime, LongestFrame);
        int frames = (int)(owed * Mixer.Rate);
        owed -= (double)frames / Mixer.Rate;
        var passed = samples.AsSpan(0, 2 * frames);
        mixer!.Mix(passed);
        Hear(passed);
    }

    public void Dispose() { }

    protected virtual void Hear(ReadOnlySpan<float> samples) { }
}

/// <summary>Keeps what would be heard.</summary>
public sealed class RecordingDevice : SilentDevice
{
    readonly List<float> heard = [];

    /// <summary>Left and right in turn, <see cref="Mixer.Rate"/> times a second.</summary>
    public IReadOnlyList<float> Heard => heard;

    public void Clear() => heard.Clear();

    protected override void Hear(ReadOnlySpan<float> samples) => heard.AddRange(samples);
}
