/*
 * Maps the elapsed fraction of a tween to the fraction of the change that is shown. The In curves,
 * ElasticOut and BounceOut have their own formulas, while Out and InOut derive the rest by calling
 * At again with the matching In curve. GTween scales its distance by the result, which may leave
 * the range 0 to 1: BackIn dips below 0 before it rises.
 */
namespace Engine.Ui;

/// <summary>The speed curve of a tween.</summary>
[ForScripts]
public enum Ease
{
    Linear,
    QuadIn, QuadOut, QuadInOut,
    CubicIn, CubicOut, CubicInOut,
    SineIn, SineOut, SineInOut,
    BackIn, BackOut, BackInOut,
    ElasticOut,
    BounceOut,
}

static class Easing
{
    /// <summary>Returns the progress of the change at a fraction of its duration.</summary>
    public static float At(this Ease ease, float time) => ease switch
    {
        Ease.QuadIn => time * time,
        Ease.QuadOut => Out(Ease.QuadIn, time),
        Ease.QuadInOut => InOut(Ease.QuadIn, time),
        Ease.CubicIn => time * time * time,
        Ease.CubicOut => Out(Ease.CubicIn, time),
        Ease.CubicInOut => InOut(Ease.CubicIn, time),
        Ease.SineIn => 1 - MathF.Cos(time * MathF.PI / 2),
        Ease.SineOut => Out(Ease.SineIn, time),
        Ease.SineInOut => InOut(Ease.SineIn, time),
        Ease.BackIn => time * time * (2.70158f * time - 1.70158f),
        Ease.BackOut => Out(Ease.BackIn, time),
        Ease.BackInOut => InOut(Ease.BackIn, time),
        Ease.ElasticOut => time is 0 or 1 ? time : MathF.Pow(2, -10 * time) * MathF.Sin((time - 0.075f) * MathF.Tau / 0.3f) + 1,
        Ease.BounceOut => Bounce(time),
        _ => time,
    };

    /// <summary>
    /// Runs the In curve backwards from its end: QuadOut at 0.25 is 1 - 0.75 * 0.75 = 0.4375.
    /// </summary>
    static float Out(Ease reversed, float time) => 1 - reversed.At(1 - time);

    /// <summary>
    /// Squeezes the In curve into the first half and its mirror image into the second: QuadInOut is
    /// 0.125 at 0.25 and 0.875 at 0.75.
    /// </summary>
    static float InOut(Ease half, float time) => time < 0.5f ? half.At(time * 2) / 2 : 1 - half.At(2 - time * 2) / 2;

    static float Bounce(float time)
    {
        // This is 2.75 squared, so the first arc reaches 1 at 1 / 2.75, where the second arc
        // begins.
        const float strength = 7.5625f;
        return time switch
        {
            < 1 / 2.75f => strength * time * time,
            < 2 / 2.75f => strength * Square(time - 1.5f / 2.75f) + 0.75f,
            < 2.5f / 2.75f => strength * Square(time - 2.25f / 2.75f) + 0.9375f,
            _ => strength * Square(time - 2.625f / 2.75f) + 0.984375f,
        };
    }

    static float Square(float value) => value * value;
}
