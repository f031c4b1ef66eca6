using System.Numerics;
using Engine.Graphics;
using Engine.Text;

namespace Engine.Ui;

/// <summary>Shows laid out text, drawn for the size in which it is seen.</summary>
public sealed class TextDisplay : DisplayObject
{
    public TextDisplay() => Material = UIMaterials.Text;

    public TextLayout Layout { get; } = new();

    protected override void FillMesh(Mesh into) => Layout.AddTo(into, Vector2.Zero, GRoot.ContentScaleFactor);
}
