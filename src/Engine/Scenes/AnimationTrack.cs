using System.Numerics;

namespace Engine.Scenes;

/// <summary>What a track changes, all relative to the parent.</summary>
[ForScripts]
public enum AnimatedValue
{
    Position,
    EulerAngles,
    Scale,

    /// <summary>Active from a half on.</summary>
    Active,
}

/// <summary>One value of one part that changes over the time of a state.</summary>
[ForScripts]
public sealed class AnimationTrack
{
    /// <summary>From the controller's object down to the part; empty for the object itself.</summary>
    public string Path { get; set; } = "";

    public AnimatedValue Value { get; set; }

    public Curve Curve { get; set; } = new();

    public void Apply(Transform part, float time)
    {
        var value = Curve.At(time);
        switch (Value)
        {
            case AnimatedValue.Position:
                part.LocalPosition = value.AsVector3();
                break;
            case AnimatedValue.EulerAngles:
                part.LocalEulerAngles = value.AsVector3();
                break;
            case AnimatedValue.Scale:
                part.LocalScale = value.AsVector3();
                break;
            case AnimatedValue.Active:
                part.Object.Active = value.X >= 0.5f;
                break;
        }
    }
}
