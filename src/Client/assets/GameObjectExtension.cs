using System.Numerics;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>Shorthands for scene objects, and small random shifts that keep things from lying exactly on each other.</summary>
public static class GameObjectExtension
{
    const float SmallestShift = 0.00001f;
    const int MostShifts = 2000;

    /// <summary>Puts all components that can be put back into their first state.</summary>
    public static void ResetState2Default(this SceneObject gameObject, bool recursive)
    {
        foreach (var component in gameObject.Components)
            (component as IReset)?.Reset();
        if (!recursive)
            return;
        foreach (var child in gameObject.Transform.Children)
            child.Object.ResetState2Default(recursive: true);
    }

    /// <summary>Sideways only.</summary>
    public static Vector3 OffsetVector3(this Vector3 place) =>
        place + Dice.InsideUnitSphere() * new Vector3(SmallestShift * MostShifts, 0, SmallestShift * MostShifts);

    public static float OffsetFloat(this float value) => value + Dice.Range(-MostShifts, MostShifts) * SmallestShift;
}
