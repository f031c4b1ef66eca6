using System.Numerics;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Packer.Figures;

/// <summary>The contents of "figure.json": a figure's parts, clothes and animations.</summary>
sealed record FigureText
{
    /// <summary>The figure that this one is based on.</summary>
    public string? Base { get; init; }

    /// <summary>The name of the animations, if it isn't the figure's own name. Several figures can share animations.</summary>
    public string? Bank { get; init; }

    /// <summary>
    /// For figures that are shown large, such as speakers in conversations. They are drawn at a higher resolution.
    /// </summary>
    public bool Near { get; init; }

    /// <summary>The default variant of each symbol, or "none".</summary>
    public Dictionary<string, string> Wear { get; init; } = [];

    /// <summary>Replaces colours in the drawings.</summary>
    public Dictionary<string, string> Colors { get; init; } = [];

    /// <summary>Colours that players can choose. Clothes are drawn in white instead, so that the game can tint them.</summary>
    public List<string> Tinted { get; init; } = [];

    /// <summary>Other figures whose drawings this one also uses.</summary>
    public List<string> Drawings { get; init; } = [];

    /// <summary>
    /// The parts from the side, the front (down) and the back (up), each from back to front. A figure with only a side
    /// view looks the same from everywhere.
    /// </summary>
    public Dictionary<string, List<PartText>> Views { get; init; } = [];

    /// <summary>
    /// Parts that are added to those of the base: each right in front of its parent, or in front of all parts if it has none.
    /// </summary>
    public Dictionary<string, List<PartText>> Extras { get; init; } = [];

    /// <summary>
    /// The name of a part. For each of its drawings, an animation of the same name shows only that drawing. Existing animations
    /// aren't replaced.
    /// </summary>
    public string Stills { get; init; } = "";

    /// <summary>Whether the icons of all items are drawings of that part too.</summary>
    public bool Icons { get; init; }

    public Dictionary<string, MotionText> Animations { get; init; } = [];
}

/// <summary>A symbol at a position.</summary>
sealed record PartText
{
    public required string Part { get; init; }

    /// <summary>The name of its drawing, if it isn't the part's name.</summary>
    public string? Symbol { get; init; }

    /// <summary>The parent, whose position and rotation it inherits.</summary>
    public string On { get; init; } = "root";

    /// <summary>The position of its pivot without animation. 0,0 is the ground between the feet, and y points down.</summary>
    public Vector2 At { get; init; }

    public float Turn { get; init; }

    public Vector2 Scale { get; init; } = Vector2.One;

    public string Drawing => Symbol ?? Part;
}

/// <summary>An animation: recipes for parts, by view.</summary>
sealed record MotionText
{
    public int Frames { get; init; }

    public bool Loop { get; init; }

    /// <summary>Keys are "all", a view, or several such as "down,up". If several name the same part, the first one counts.</summary>
    [JsonExtensionData]
    public Dictionary<string, JsonElement> Views { get; init; } = [];
}
