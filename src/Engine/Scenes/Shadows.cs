using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>
/// The shadows on the ground of all that one camera sees and that casts one. They are drawn before its picture, which may need
/// them, from the same corners.
/// </summary>
/// <param name="others">Draws what else is shade, first; its target is where all shadows come together.</param>
/// <param name="shade">Its shader lays everything down along "_Fall".</param>
/// <param name="fall">How far a point throws its shadow to the right, and towards the viewer, for each unit that it is high.</param>
public sealed class Shadows(Camera others, Material shade, Vector2 fall)
{
    static readonly int fallValue = ShaderValue.Number("_Fall");

    /// <summary>Where the end of a shadow lies for each unit of height.</summary>
    Vector3 end;

    internal (Texture Target, Material Shade)? Begin(Camera camera)
    {
        if (others.Target is not { Alive: true } target)
            return null;
        var right = camera.Transform.Right;
        end = fall.X * right + fall.Y * Vector3.Cross(Vector3.UnitY, right);
        shade.Values.Set(fallValue, new Vector4(end, 0));
        others.Render();
        return (target, shade);
    }

    /// <summary>The box around something and its shadow.</summary>
    internal Bounds Reach(in Bounds standing)
    {
        if (standing.IsEmpty)
            return standing;
        var reach = end * standing.Size.Y;
        return new Bounds(Vector3.Min(standing.Min, standing.Min + reach), Vector3.Max(standing.Max, standing.Max + reach));
    }
}
