using System.Numerics;
using Engine.Graphics;

namespace Game;

/// <summary>Something in the world that may give light.</summary>
public interface ILightSource
{
    bool IsDestroyed { get; }

    Vector3 Position { get; }

    /// <summary>How far its light counts as light, in world units; 0 gives none.</summary>
    float LightRange { get; }

    LightSpot Light { get; }

    /// <summary>What is seen of it; the air glows around its symbol "flame".</summary>
    JAnimRender? Picture { get; }
}

/// <summary>How a light looks on the ground.</summary>
/// <param name="Falloff">The higher, the smaller its bright middle.</param>
public readonly record struct LightSpot(Color Color, float Radius, float Falloff = 1.67f, float Intensity = 1);
