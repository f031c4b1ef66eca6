using System.Numerics;
using Engine.Scenes;

namespace Engine.Audio;

/// <summary>A parameter of an event, prepared for playback.</summary>
sealed class Parameter(ParameterText text)
{
    readonly Curve volume = ToCurve(text.Volume);
    readonly Curve pitch = ToCurve(text.Pitch);

    public string Name { get; } = text.Name;

    public float Start { get; } = text.Start;

    public bool ChoosesClip { get; } = text.ChoosesClip;

    public float VolumeAt(float value) => volume.At(value).X;

    public float PitchAt(float value) => pitch.At(value).X;

    /// <summary>Without points, the parameter has no effect.</summary>
    static Curve ToCurve(Vector2[] points) => points.Length == 0
        ? new Curve(new CurveKey(0, 1f))
        : new Curve([.. points.Select(point => new CurveKey(point.X, point.Y))]);
}
