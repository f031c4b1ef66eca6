using System.Numerics;
using Engine.Graphics;

namespace Engine.Text;

/// <summary>How a piece of text looks. Lengths are in the layout's own pixels, before any scaling of the screen.</summary>
[ForScripts]
public sealed record TextStyle
{
    public static readonly TextStyle Default = new();

    /// <summary>Null is <see cref="Fonts.Default"/>.</summary>
    public string? Font { get; init; }

    public float Size { get; init; } = 16;

    public Color Color { get; init; } = Color.Black;

    public bool Bold { get; init; }

    public bool Italic { get; init; }

    public bool Underline { get; init; }

    public bool Strike { get; init; }

    public float LetterSpacing { get; init; }

    public Color OutlineColor { get; init; } = Color.Black;

    /// <summary>How far the outline reaches beyond the letters.</summary>
    public float OutlineWidth { get; init; }

    public Color ShadowColor { get; init; } = Color.Black;

    /// <summary>Zero means no shadow; y grows downwards.</summary>
    public Vector2 ShadowOffset { get; init; }

    /// <summary>What a click on the text names.</summary>
    public string? Link { get; init; }
}
