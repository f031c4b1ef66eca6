using System.Numerics;
using Engine.Display;
using Engine.Graphics;

namespace Game;

/// <summary>The light of the sky. Its colour changes from the upper left of the screen (Sun) to the lower right (Far).</summary>
/// <param name="Clouds">How much clouds hide the sun. The more they do, the softer the shadows.</param>
readonly record struct Sky(Color Main, Color Sun, Color Far, Color Shade, float Clouds = 0)
{
    static readonly Vector3 luminanceWeights = new(0.3f, 0.59f, 0.11f);

    static readonly int lamps = ShaderValue.Id("LampGlobal");
    static readonly int sunSide = ShaderValue.Id("SunSideGlobal");
    static readonly int farSide = ShaderValue.Id("FarSideGlobal");
    static readonly int shade = ShaderValue.Id("ShadeGlobal");
    static readonly int clouds = ShaderValue.Id("CloudsGlobal");

    static ShaderValues Globals => Screen.Gpu.Globals;

    public static Sky Mix(Sky a, Sky b, float t) => new(
        Mix(a.Main, b.Main, t), Mix(a.Sun, b.Sun, t), Mix(a.Far, b.Far, t), Mix(a.Shade, b.Shade, t),
        float.Lerp(a.Clouds, b.Clouds, t));

    /// <summary>The intensity of lights: 0 during the day, about 1 from dusk on, and up to 1.25 in the dark.</summary>
    float Lamps => Math.Min(4 * (1 - Vector3.Dot(new Vector3(Main.R, Main.G, Main.B), luminanceWeights)), 1.25f);

    /// <summary>The light map already contains the main colour. So the shaders only need the differences.</summary>
    public void Show()
    {
        Globals.Set(sunSide, Sun.ToVector() - Main.ToVector());
        Globals.Set(farSide, Far.ToVector() - Main.ToVector());
        Globals.Set(shade, Shade);
        Globals.Set(clouds, Clouds);
        Globals.Set(lamps, Lamps);
    }

    static Color Mix(Color a, Color b, float t) =>
        new(float.Lerp(a.R, b.R, t), float.Lerp(a.G, b.G, t), float.Lerp(a.B, b.B, t), float.Lerp(a.A, b.A, t));
}
