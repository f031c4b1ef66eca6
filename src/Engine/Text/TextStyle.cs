using System.Numerics;
using Engine.Graphics;

namespace Engine.Text;

/// <summary>The style of text. Lengths are in units of the layout, before scaling to the screen.</summary>
[ForScripts]
public sealed record TextStyle
{
    public static readonly TextStyle Default = new();

    /// <summary>Null means <see cref="Fonts.Default"/>.</summary>
    public string? Font { get; init; }

    public float Size { get; init; } = 16;

    public Color Color { get; init; } = Color.Black;

    public bool Bold { get; init; }

    public bool Italic { get; init; }

    public bool Underline { get; init; }

    public bool Strike { get; init; }

    public float LetterSpacing { get; init; }

    public Color OutlineColor { get; init; } = Color.Black;

    /// <summary>The distance by which the outline extends beyond the text.</summary>
    public float OutlineWidth { get; init; }

    public Color ShadowColor { get; init; } = Color.Black;

    /// <summary>Zero disables the shadow. The y-axis points down.</summary>
    public Vector2 ShadowOffset { get; init; }

    /// <summary>The target of a link, or null.</summary>
    public string? Link { get; init; }
}
