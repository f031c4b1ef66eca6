using System.Numerics;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>Extension methods for scene objects, and small random offsets that prevent overlapping objects from flickering.</summary>
[ForScripts]
public static class GameObjectExtension
{
    const float OffsetStep = 0.00001f;
    const int MaxSteps = 2000;

    /// <summary>Resets all components that implement <see cref="IReset"/>.</summary>
    public static void ResetState2Default(this SceneObject gameObject, bool recursive)
    {
        foreach (var component in gameObject.Components)
            (component as IReset)?.Reset();
        if (!recursive)
            return;
        foreach (var child in gameObject.Transform.Children)
            child.Object.ResetState2Default(recursive: true);
    }

    /// <summary>Adds a small random offset to x and z.</summary>
    public static Vector3 OffsetVector3(this Vector3 position) =>
        position + Dice.InsideUnitSphere() * new Vector3(OffsetStep * MaxSteps, 0, OffsetStep * MaxSteps);

    public static float OffsetFloat(this float value) => value + Dice.Range(-MaxSteps, MaxSteps) * OffsetStep;
}
