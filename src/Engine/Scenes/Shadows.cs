using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>
/// Draws the shadows of all visible objects to a texture, as they fall on the ground. This happens before the objects are
/// drawn, so that their shaders can use the texture.
/// </summary>
/// <param name="shadowCamera">The camera whose target is the texture. It draws first, and can add other shadows.</param>
/// <param name="shade">
/// The material for shadows. Its shader projects vertices to the ground in the direction "_Fall".
/// </param>
/// <param name="fall">The length of a shadow to the right and towards the viewer, per unit of height.</param>
public sealed class Shadows(Camera shadowCamera, Material shade, Vector2 fall)
{
    static readonly int fallValue = ShaderValue.Id("_Fall");

    /// <summary>The offset of a shadow's end, per unit of height.</summary>
    Vector3 offsetPerHeight;

    internal (Texture Target, Material Shade)? Begin(Camera camera)
    {
        if (shadowCamera.Target is not { Alive: true } target)
            return null;
        var right = camera.Transform.Right;
        offsetPerHeight = fall.X * right + fall.Y * Vector3.Cross(Vector3.UnitY, right);
        shade.Values.Set(fallValue, new Vector4(offsetPerHeight, 0));
        shadowCamera.Render();
        return (target, shade);
    }

    /// <summary>Returns the bounding box of an object and its shadow.</summary>
    internal Bounds IncludeShadow(in Bounds bounds)
    {
        if (bounds.IsEmpty)
            return bounds;
        var offset = offsetPerHeight * bounds.Size.Y;
        return new Bounds(Vector3.Min(bounds.Min, bounds.Min + offset), Vector3.Max(bounds.Max, bounds.Max + offset));
    }
}
