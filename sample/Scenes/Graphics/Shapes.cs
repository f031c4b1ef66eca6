using Engine.Display;
using Engine.Graphics;

namespace Scenes;

/// <summary>
/// All ways to draw over existing pixels: blend modes in the upper part; depth, culling and clipping in the lower part.
/// </summary>
public sealed class Shapes : TestScene
{
    static readonly Color night = new(0.13f, 0.16f, 0.24f);
    static readonly Color paper = new(0.93f, 0.88f, 0.76f);
    static readonly Color ember = new(0.9f, 0.35f, 0.15f, 0.6f);
    static readonly Color leaf = new(0.35f, 0.6f, 0.35f);
    static readonly DrawState flat = new(Blend.None);
    static readonly DrawState solid = new(Blend.None, DepthTest: true, DepthWrite: true);

    readonly Rectangles rectangles = new();

    protected override void Build()
    {
        rectangles.Clear();
        Blend[] blends = [Blend.None, Blend.Alpha, Blend.Add, Blend.Multiply, Blend.Premultiplied];
        for (int i = 0; i < blends.Length; i++)
        {
            var cell = Cell(i, 0);
            Add(cell, night, flat);
            Add(Part(cell, 0.5f, 0, 0.5f, 1), paper, flat);
            Add(Part(cell, 0.2f, 0.25f, 0.6f, 0.5f), ember, new DrawState(blends[i]));
        }

        // The nearer rectangle was drawn first, and stays in front.
        Add(Part(Cell(0, 1), 0, 0, 0.7f, 0.7f), ember, solid, z: 1);
        Add(Part(Cell(0, 1), 0.3f, 0.3f, 0.7f, 0.7f), leaf, solid, z: 2);

        // Without a depth test, the last rectangle is in front.
        Add(Part(Cell(1, 1), 0, 0, 0.7f, 0.7f), ember, flat, z: 1);
        Add(Part(Cell(1, 1), 0.3f, 0.3f, 0.7f, 0.7f), leaf, flat, z: 2);

        // An invisible rectangle in front leaves a hole.
        Add(Part(Cell(2, 1), 0.3f, 0.3f, 0.4f, 0.4f), ember, solid with { WriteColor = false }, z: 1);
        Add(Cell(2, 1), leaf, solid, z: 2);

        // Only the left rectangle shows its front.
        Add(Part(Cell(3, 1), 0, 0, 0.45f, 1), leaf, flat with { CullBack = true });
        var back = Part(Cell(3, 1), 0.55f, 0, 0.45f, 1);
        Add(back with { X = back.X + back.Width, Width = -back.Width }, ember, flat with { CullBack = true });

        Add(Cell(4, 1), leaf, flat, clip: Part(Cell(4, 1), 0.1f, 0.1f, 0.5f, 0.8f));
    }

    protected override void Draw() => rectangles.Draw(Screen.Gpu, null, Screen.Area, new Color(0.75f, 0.78f, 0.8f));

    static Box Cell(int column, int row) => new(20 + column * 120, 30 + row * 160, 100, 140);

    static Box Part(Box of, float x, float y, float width, float height) => new(
        of.X + (int)(x * of.Width), of.Y + (int)(y * of.Height), (int)(width * of.Width), (int)(height * of.Height));

    void Add(Box area, Color color, DrawState state, float z = 0, Box? clip = null) =>
        rectangles.Add(area, new Material(Shaders.Find("Sprite")) { State = state }, color, z: z, clip: clip);
}
