namespace Engine.Audio;

/// <summary>Decoded sound with one or two 16-bit samples per frame.</summary>
public class Clip(short[] samples, int channels, int rate)
{
    /// <summary>The limit for clips that stay in memory, which is about 20 seconds with one channel.</summary>
    internal const int MaxCachedSamples = 1 << 20;

    /// <summary>An empty clip.</summary>
    public static readonly Clip Silence = new([], 1, Mixer.Rate);

    public short[] Samples { get; } = samples;

    public int Channels { get; } = channels;

    /// <summary>The number of frames per second.</summary>
    public int Rate { get; } = rate;

    public virtual int Frames { get; } = samples.Length / channels;

    /// <param name="name">
    /// The name's extension determines the format: ".wav", ".ogg", or ".json" for a <see cref="Recipe"/>.
    /// </param>
    /// <exception cref="InvalidDataException">The file is damaged or has an unknown format.</exception>
    public static Clip Decode(string name, ReadOnlyMemory<byte> file) => Path.GetExtension(name).ToLowerInvariant() switch
    {
        ".wav" => WavFile.Read(file.Span),
        ".ogg" => OggFile.Read(file),
        ".json" => Recipe.Read(file.Span).CreateClip(),
        _ => throw new InvalidDataException("sounds are .wav, .ogg or .json files"),
    };

    /// <summary>Called when playback starts. Returns the clip to play.</summary>
    internal virtual Clip Begin() => this;

    /// <summary>Called when all samples were played. Clips that are generated while they play replace them with the next ones.</summary>
    /// <returns>False at the end of the sound.</returns>
    internal virtual bool TryContinue(bool loop) => loop && Frames > 0;

    internal static short ToSample(float value) => (short)MathF.Round(Math.Clamp(value, -1, 1) * short.MaxValue);
}
