using System.Numerics;

namespace Engine.Scenes;

/// <summary>The property that a track animates, relative to the parent.</summary>
[ForScripts]
public enum AnimatedValue
{
    Position,
    EulerAngles,
    Scale,

    /// <summary>Active if the value is at least 0.5.</summary>
    Active,
}

/// <summary>The animation of a single property.</summary>
[ForScripts]
public sealed class AnimationTrack
{
    /// <summary>The path from the controller's object to the animated one. Empty means the controller's object.</summary>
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
