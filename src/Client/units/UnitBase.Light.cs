/*
 * Computes the unit's light from its data and skin at each read, falling back to defaults while
 * these are null.
 */
using System.Numerics;
using Engine.Graphics;

namespace Game;

/// <summary>Units give light if their properties say so.</summary>
public partial class UnitBase : ILightSource
{
    bool ILightSource.IsDestroyed => !Alive;

    Vector3 ILightSource.Position => Skin?.Position ?? default;

    float ILightSource.LightRange => Data?.Prop.LightRange ?? 0;

    /// <summary>
    /// Radius, falloff and intensity are stored in hundredths, so 150 becomes 1.5.
    /// </summary>
    LightSpot ILightSource.Light => Data is { Prop: var prop }
        ? new LightSpot(
            Rgb(prop[ValueType.PropColour]), prop[ValueType.PropRadius] * 0.01f, prop[ValueType.PropFalloff] * 0.01f,
            prop[ValueType.PropIntensity] * 0.01f)
        : default;

    JAnimRender? ILightSource.Renderer => Skin?.WexaAnimRender;

    /// <summary>
    /// Bits above the lowest 24 are ignored; 0xFF8000 gives red 1, green about 0.5 and blue 0.
    /// </summary>
    static Color Rgb(int color) => new((color >> 16 & 255) / 255f, (color >> 8 & 255) / 255f, (color & 255) / 255f);
}
