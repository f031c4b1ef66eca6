namespace Engine.Audio;

/// <summary>Music that is made while it is played: whole minutes would take their time, and fill the memory.</summary>
sealed class LiveClip(Score score, float volume) : Clip(new short[2 * (Piece + 1)], channels: 2, Score.Rate)
{
    /// <summary>Frames that are made at a time. One more is kept, from which the next piece goes on.</summary>
    const int Piece = 512;

    readonly Synthesizer player = new(score);
    readonly float[] left = new float[Piece];
    readonly float[] right = new float[Piece];
    int played;

    public override int Frames => Piece;

    internal override Clip Begin() => new LiveClip(score, volume);

    internal override bool GoOn(bool loop)
    {
        if (!loop && played >= score.Frames)
            return false;
        int wanted = loop ? Piece : Math.Min(Piece, score.Frames - played);
        played = Math.Min(played + Piece, score.Frames);
        player.Play(left.AsSpan(0, wanted), right.AsSpan(0, wanted));
        left.AsSpan(wanted).Clear();
        right.AsSpan(wanted).Clear();
        (Samples[0], Samples[1]) = (Samples[^2], Samples[^1]);
        for (int i = 0; i < Piece; i++)
        {
            Samples[2 * i + 2] = ToSample(left[i] * volume);
            Samples[2 * i + 3] = ToSample(right[i] * volume);
        }
        return true;
    }
}
