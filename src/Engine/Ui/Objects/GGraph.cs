using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Ui;

/// <summary>A simple shape, or a placeholder that shows a scene object between windows.</summary>
[ForScripts]
public sealed class GGraph : GObject
{
    readonly ShapeDisplay shape;
    readonly Container container;

    public GGraph() : base(new Container { Opaque = true })
    {
        container = (Container)DisplayObject;
        container.AddChild(shape = new ShapeDisplay());
    }

    /// <summary>The display of the scene object, or null. Disposing it doesn't destroy the scene object.</summary>
    public SceneDisplay? Wrapper { get; private set; }

    public override Color Color
    {
        get => shape.FillColor;
        set => shape.Draw(shape.Kind, value, shape.LineWidth, shape.LineColor, shape.Radius);
    }

    public void DrawRect(float lineWidth, Color lineColor, Color fillColor, float radius = 0) =>
        shape.Draw(ShapeKind.Rectangle, fillColor, lineWidth, lineColor, radius);

    public void DrawEllipse(Color fillColor, float lineWidth = 0, Color lineColor = default) =>
        shape.Draw(ShapeKind.Ellipse, fillColor, lineWidth, lineColor);

    public void Clear()
    {
        shape.Draw(ShapeKind.None, default);
        ShowSceneObject(null);
    }

    /// <param name="position">
    /// The position of the object's origin relative to the top left corner. The y-axis points down.
    /// </param>
    /// <param name="scale">The number of design units per unit of the scene.</param>
    public void ShowSceneObject(SceneObject? shown, Vector3 position = default, Vector3? scale = null)
    {
        Wrapper?.Dispose();
        Wrapper = shown == null ? null : new SceneDisplay(shown, position, scale ?? Vector3.One);
        if (Wrapper != null)
            container.AddChild(Wrapper);
    }

    public override void Read(UINode node)
    {
        base.Read(node);
        var kind = node.Choice("shape", ShapeKind.None);
        shape.Draw(
            kind, node.Color("color", Color.White), node.Number("line"),
            node.Color("lineColor", Color.Black), node.Number("radius"));
    }

    protected override void Resized(Vector2 old) => shape.Size = Size;
}
