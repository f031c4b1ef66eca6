using System.Numerics;
using Engine.Display;
using Engine.Graphics;

namespace Scenes;

/// <summary>
/// Draws a small, partly transparent image into a texture, and shows it over stripes: unchanged, cropped, blurred, tinted by a
/// material, and after reading and writing its pixels.
/// </summary>
public sealed class Targets : TestScene
{
    const int Size = 96;

    readonly Rectangles motif = new();
    readonly Rectangles shown = new();
    readonly Texture?[] targets = new Texture?[5];

    protected override void Build()
    {
        motif.Clear();
        var sprite = new Material(Shaders.Find("Sprite"));
        motif.Add(new Box(8, 8, 50, 50), sprite, new Color(0.85f, 0.4f, 0.2f));
        motif.Add(new Box(30, 30, 58, 58), sprite, new Color(0.2f, 0.45f, 0.6f, 0.5f));
        motif.Add(new Box(8, 76, 12, 12), sprite, new Color(0.1f, 0.1f, 0.1f));

        shown.Clear();
        for (int stripe = 0; stripe < 8; stripe++)
            shown.Add(new Box(0, stripe * 50, 640, 25), sprite, new Color(0.68f, 0.72f, 0.66f));
        var picture = new Material(Shaders.Find("Sprite")) { State = new DrawState(Blend.Premultiplied) };
        for (int i = 0; i < targets.Length; i++)
        {
            targets[i] = Screen.Gpu.CreateTexture(Size, Size, TextureKind.DepthTarget, TextureWrap.Clamp, smooth: false, []);
            var values = new ShaderValues();
            values.Set("_MainTex", targets[i]);
            shown.Add(new Box(20 + i * 122, 130, Size, Size), picture, values: values);
        }
    }

    protected override void Draw()
    {
        var gpu = Screen.Gpu;
        var source = targets[0]!;
        motif.Draw(gpu, source, source.Area, Color.Clear);
        gpu.Copy(source, targets[1], scale: new Vector2(0.5f), offset: new Vector2(0, 0.5f));
        gpu.Blur(source, targets[2]!, 12);
        var tinted = new Material(Shaders.Find("Sprite")) { State = new DrawState(Blend.None) };
        tinted.Values.Set("_Color", new Color(0.5f, 1, 0.5f));
        gpu.Copy(source, targets[3], tinted);

        // The last image must look like the first. Only its white corner shows that its pixels were written.
        var picture = Picture.Read(gpu, source, source.Area);
        gpu.Write(targets[4]!, source.Area, picture.Pixels);
        byte[] corner = new byte[20 * 10 * 4];
        Array.Fill(corner, (byte)255);
        gpu.Write(targets[4]!, new Box(Size - 20, 0, 20, 10), corner);

        shown.Draw(gpu, null, Screen.Area, new Color(0.85f, 0.83f, 0.75f));
    }
}
