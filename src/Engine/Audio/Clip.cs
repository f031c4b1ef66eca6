namespace Engine.Audio;

/// <summary>Decoded sound: frames of one or two 16-bit samples.</summary>
public class Clip(short[] samples, int channels, int rate)
{
    /// <summary>Of a clip that is kept: about twenty seconds. What is longer would fill the memory.</summary>
    internal const int MostSamples = 1 << 20;

    /// <summary>Ends as soon as it starts.</summary>
    public static readonly Clip Silence = new([], 1, Mixer.Rate);

    public short[] Samples { get; } = samples;

    public int Channels { get; } = channels;

    /// <summary>Frames a second.</summary>
    public int Rate { get; } = rate;

    public virtual int Frames { get; } = samples.Length / channels;

    /// <param name="name">Its ending tells what it is: ".wav", ".ogg" or, as a <see cref="Recipe"/>, ".json".</param>
    /// <exception cref="InvalidDataException">The file is damaged, or of another kind.</exception>
    public static Clip Decode(string name, ReadOnlyMemory<byte> file) => Path.GetExtension(name).ToLowerInvariant() switch
    {
        ".wav" => WavFile.Read(file.Span),
        ".ogg" => OggFile.Read(file),
        ".json" => Recipe.Read(file.Span).Make(),
        _ => throw new InvalidDataException("sounds are .wav, .ogg or .json files"),
    };

    /// <summary>What a voice plays, from its beginning.</summary>
    internal virtual Clip Begin() => this;

    /// <summary>What comes after its last frame is there from now on.</summary>
    /// <returns>False when nothing does.</returns>
    internal virtual bool GoOn(bool loop) => loop && Frames > 0;

    internal static short ToSample(float value) => (short)MathF.Round(Math.Clamp(value, -1, 1) * short.MaxValue);
}
