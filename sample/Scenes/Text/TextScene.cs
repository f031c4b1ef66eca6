/*
 * Lays out texts and coloured boxes on a sheet with fixed coordinates, for subclasses that fill it
 * in AddTexts. Build empties the sheet and calls AddTexts once; Draw then makes a new mesh of the
 * letters in each frame and draws it over the boxes. Positions stay in sheet units, and Scale is
 * applied only when drawing.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Text;

namespace Scenes;

/// <summary>A sheet of paper for texts, 640 wide. Larger windows enlarge it.</summary>
public abstract class TextScene : TestScene
{
    protected static readonly TextStyle Plain = new() { Font = "Averia Serif GWF", Color = Ink.Pen };
    protected static readonly Color Paper = Ink.Of("#f3e7cf");

    readonly Mesh boxes = new();
    readonly List<(TextLayout Text, Vector2 Position)> texts = [];
    readonly DrawItem[] items = new DrawItem[2];

    /// <summary>
    /// Only the width counts: a window 960 wide gives 1.5, whatever its height.
    /// </summary>
    protected static float Scale => Screen.Width / 640f;

    /// <summary>Adds text with markup. <paramref name="configure"/> can change its layout, such as the width.</summary>
    /// <returns>The y-coordinate of the text's lower edge.</returns>
    protected float Add(float x, float y, string markup, TextStyle? style = null, Action<TextLayout>? configure = null)
    {
        var layout = new TextLayout();
        layout.SetRuns(RichText.Parse(markup, style ?? Plain));
        // Must run before Size is read below, so that a width or wrapping set here counts in the
        // returned edge.
        configure?.Invoke(layout);
        Add(x, y, layout);
        return y + layout.Size.Y;
    }

    protected void Add(float x, float y, TextLayout layout) => texts.Add((layout, new Vector2(x, y)));

    protected void AddBox(float x, float y, float width, float height, Color color)
    {
        uint packed = color.Packed;
        boxes.AddQuad(
            new Vertex(new Vector3(x, y, 0), default, packed),
            new Vertex(new Vector3(x + width, y, 0), default, packed),
            new Vertex(new Vector3(x + width, y + height, 0), default, packed),
            new Vertex(new Vector3(x, y + height, 0), default, packed));
    }

    protected abstract void AddTexts();

    protected override void Build()
    {
        // The same scene object can be opened again, and would otherwise show its old contents
        // twice.
        texts.Clear();
        boxes.Clear();
        AddTexts();
    }

    protected override void Draw()
    {
        // The letters depend on Scale, which changes with the window, so they can't be kept like
        // the boxes. The mesh is disposed of after drawing, or each frame would leave one behind.
        var letters = new Mesh();
        foreach (var (text, position) in texts)
            text.AddTo(letters, position, Scale);
        var pass = DrawPass.Flat(null, Screen.Area);
        pass.ClearColor = Paper;
        // The boxes come first so that the letters lie on top of them.
        items[0] = Item(boxes, "Sprite");
        items[1] = Item(letters, "Text");
        Screen.Gpu.Draw(pass, items);
        letters.Dispose();
    }

    static DrawItem Item(Mesh mesh, string shader) => new()
    {
        Mesh = mesh,
        Count = mesh.IndexCount,
        Material = new Material(Shaders.Find(shader)),
        World = Matrix4x4.CreateScale(Scale),
    };
}
