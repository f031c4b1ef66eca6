using System.Numerics;
using Engine.Graphics;
using Engine.Text;

namespace Engine.Ui;

/// <summary>Shows text, rendered for the size at which it appears on the screen.</summary>
[ForScripts]
public sealed class TextDisplay : DisplayObject
{
    public TextDisplay() => Material = UIMaterials.Text;

    public TextLayout Layout { get; } = new();

    /// <summary>Aligns the text with whole pixels. Otherwise, it would blur.</summary>
    internal override void AddToGroup(DrawGroup group, in Matrix3x2 toGroup, in Look look)
    {
        var aligned = toGroup;
        if (aligned is { M11: 1, M12: 0, M21: 0, M22: 1 })
        {
            float scale = GRoot.ContentScaleFactor;
            aligned.Translation = new Vector2(MathF.Round(aligned.M31 * scale), MathF.Round(aligned.M32 * scale)) / scale;
        }

        // Text has a single colour, so disabled text becomes transparent instead of grey.
        base.AddToGroup(group, aligned, look.Gray ? look with { Tint = look.Tint.WithAlpha(look.Tint.A / 2) } : look);
    }

    protected override void FillMesh(Mesh into) => Layout.AddTo(into, Vector2.Zero, GRoot.ContentScaleFactor);
}
