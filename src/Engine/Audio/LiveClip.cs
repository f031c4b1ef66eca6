namespace Engine.Audio;

/// <summary>
/// Generates music while it is playing. Long pieces would take too much time and memory to generate in advance.
/// </summary>
sealed class LiveClip(Score score, float volume) : Clip(new short[2 * (BlockFrames + 1)], channels: 2, Score.Rate)
{
    /// <summary>
    /// The number of frames that are generated at a time. The last frame of the previous block is kept in addition, to
    /// interpolate between both blocks.
    /// </summary>
    const int BlockFrames = 512;

    readonly Synthesizer synthesizer = new(score);
    readonly float[] left = new float[BlockFrames];
    readonly float[] right = new float[BlockFrames];
    int playedFrames;

    public override int Frames => BlockFrames;

    internal override Clip Begin() => new LiveClip(score, volume);

    internal override bool TryContinue(bool loop)
    {
        if (!loop && playedFrames >= score.Frames)
            return false;
        int frameCount = loop ? BlockFrames : Math.Min(BlockFrames, score.Frames - playedFrames);
        playedFrames = Math.Min(playedFrames + BlockFrames, score.Frames);
        synthesizer.Play(left.AsSpan(0, frameCount), right.AsSpan(0, frameCount));
        left.AsSpan(frameCount).Clear();
        right.AsSpan(frameCount).Clear();
        (Samples[0], Samples[1]) = (Samples[^2], Samples[^1]);
        for (int i = 0; i < BlockFrames; i++)
        {
            Samples[2 * i + 2] = ToSample(left[i] * volume);
            Samples[2 * i + 3] = ToSample(right[i] * volume);
        }
        return true;
    }
}
