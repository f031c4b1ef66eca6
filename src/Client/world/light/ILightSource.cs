using System.Numerics;
using Engine.Graphics;

namespace Game;

/// <summary>An object that can emit light.</summary>
public interface ILightSource
{
    bool IsDestroyed { get; }

    Vector3 Position { get; }

    /// <summary>The range within which units count as lit, in world units. 0 for no light.</summary>
    float LightRange { get; }

    LightSpot Light { get; }

    /// <summary>The renderer. The glow appears at its symbol "flame".</summary>
    JAnimRender? Renderer { get; }
}

/// <summary>The appearance of a light on the ground.</summary>
/// <param name="Falloff">Higher values make the bright centre smaller.</param>
public readonly record struct LightSpot(Color Color, float Radius, float Falloff = 1.67f, float Intensity = 1);
