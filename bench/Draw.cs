/*
 * Times frames in which 500 units change their geometry, and counts what such a frame allocates.
 * Both budgets go through Measure, which opens a window and builds the units once, then hands a
 * callback for one frame to the given method of Budget. The callback refills each mesh, draws all
 * items in one pass and presents. Textures, colors and positions stay as MakeUnits has set them.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;

namespace Bench;

/// <summary>Drawing of changed meshes, up to the graphics driver. The driver itself does nothing here.</summary>
static class Draw
{
    const int Units = 500;
    const int Quads = 20;

    public static readonly Budget[] Budgets =
    [
        new("draw: 500 units of 20 quads, moved and drawn", "ms", () => Measure(call => Budget.Milliseconds(call, runs: 301))),
        new("draw: 500 units of 20 quads, allocated", 0, "B", () => Measure(call => Budget.Bytes(call))),
    ];

    /// <summary>
    /// What comes before the callback runs once and isn't counted. The window closes only after
    /// measure has returned, so it is open for each call.
    /// </summary>
    static double Measure(Func<Action, double> measure)
    {
        using var window = SdlWindow.OpenOffscreen(640, 360);
        var items = MakeUnits(window.Gpu);
        var pass = new DrawPass
        {
            ClearColor = Color.Black,
            ClearDepth = true,
            Camera = Matrix4x4.CreateLookAtLeftHanded(new Vector3(0, 24, -30), Vector3.Zero, Vector3.UnitY),
            Projection = Matrix4x4.CreatePerspectiveFieldOfViewLeftHanded(0.6f, 16f / 9, 0.3f, 1000),
        };
        // Counts on through the warm-up and all rounds, so that successive frames never have the
        // same vertices.
        int frame = 0;
        return measure(() =>
        {
            frame++;
            foreach (ref readonly var item in items.AsSpan())
                Refill(item.Mesh, frame);
            window.Gpu.Draw(pass, items);
            window.Gpu.Present();
        });
    }

    static DrawItem[] MakeUnits(IGpu gpu)
    {
        // Values that are declared with "own" can differ between the units in a draw call.
        var shader = Shaders.Make("Unit", """
            #pragma depth test write
            own vec4 _Color;
            void main() { color = mainPicture(uv) * _Color; }
            """);
        var material = new Material(shader);
        var textures = new Texture[8];
        for (int i = 0; i < textures.Length; i++)
            textures[i] = gpu.CreateTexture(128, 128, TextureKind.Color, TextureWrap.Clamp, smooth: true, []);
        var items = new DrawItem[Units];
        // For example, unit 499 gets texture 3, a blue of 0.9 and the position (18.4, 0, 14.4),
        // the last corner of a grid of 25 by 20.
        for (int i = 0; i < Units; i++)
        {
            var values = new ShaderValues();
            values.Set("_MainTex", textures[i % textures.Length]);
            values.Set("_Color", new Color(1, 1, i % 10 / 10f));
            items[i] = new DrawItem
            {
                Mesh = new Mesh(live: true),
                Count = Quads * 6,
                Material = material,
                Values = values,
                World = Matrix4x4.CreateTranslation(i % 25 * 1.6f - 20, 0, i / 25 * 1.6f - 16),
            };
        }
        return items;
    }

    /// <summary>Fills the mesh of a unit again, with all quads moved a little, as an animation does.</summary>
    static void Refill(Mesh mesh, int frame)
    {
        mesh.Clear();
        for (int i = 0; i < Quads; i++)
        {
            // Each quad turns by 0.1 radians per frame around a fixed center, and is 0.1 ahead of
            // the quad before it.
            var (sin, cos) = MathF.SinCos(0.1f * (frame + i));
            // Four columns and five rows. Quads are 0.4 wide but only 0.3 apart, so each has its
            // own depth.
            var center = new Vector3(i % 4 * 0.3f, i / 4 * 0.35f, i * 0.002f);
            var across = new Vector3(cos, sin, 0) * 0.2f;
            var up = new Vector3(-sin, cos, 0) * 0.2f;
            mesh.AddQuad(
                new Vertex(center - across + up, new Vector2(0, 1)),
                new Vertex(center + across + up, new Vector2(1, 1)),
                new Vertex(center + across - up, new Vector2(1, 0)),
                new Vertex(center - across - up, new Vector2(0, 0)));
        }
    }
}
