using System.Numerics;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Packer.Figures;

/// <summary>A "figure.json": what a figure is made of, how it is dressed and how it moves.</summary>
sealed record FigureText
{
    /// <summary>Another figure that this one begins as.</summary>
    public string? Base { get; init; }

    /// <summary>The name under which its animations are played, when it isn't its own; figures may share one.</summary>
    public string? Bank { get; init; }

    /// <summary>People talk to the player's face, and some pictures fill the screen: they are drawn finer than the rest.</summary>
    public bool Near { get; init; }

    /// <summary>The variant of a symbol that is shown when nobody dresses the figure otherwise, or "none".</summary>
    public Dictionary<string, string> Wear { get; init; } = [];

    /// <summary>Other colours for names in its drawings.</summary>
    public Dictionary<string, string> Colors { get; init; } = [];

    /// <summary>Colours that the game chooses: things to wear are drawn white there, so that they can be tinted.</summary>
    public List<string> Tinted { get; init; } = [];

    /// <summary>Other figures whose drawings it shows too.</summary>
    public List<string> Drawings { get; init; } = [];

    /// <summary>
    /// The parts as seen from the side, from the front (down) and from behind (up); back to front. What has only a side looks
    /// alike from everywhere.
    /// </summary>
    public Dictionary<string, List<PartText>> Views { get; init; } = [];

    /// <summary>More parts for what it begins as, each right in front of the one that it sits on, or of all.</summary>
    public Dictionary<string, List<PartText>> Extras { get; init; } = [];

    /// <summary>A part of which each own drawing is also an animation that shows nothing but it, unless there is one of that name.</summary>
    public string Stills { get; init; } = "";

    public Dictionary<string, MotionText> Animations { get; init; } = [];
}

/// <summary>A symbol in its place.</summary>
sealed record PartText
{
    public required string Part { get; init; }

    /// <summary>Its drawing, when that is named otherwise.</summary>
    public string? Symbol { get; init; }

    /// <summary>The part that it follows in place and turn.</summary>
    public string On { get; init; } = "root";

    /// <summary>Where its pivot rests; 0,0 is the ground between the feet and y grows downwards.</summary>
    public Vector2 At { get; init; }

    public float Turn { get; init; }

    public Vector2 Scale { get; init; } = Vector2.One;

    public string Drawing => Symbol ?? Part;
}

/// <summary>One animation: recipes for parts, by the views that they are for.</summary>
sealed record MotionText
{
    public int Frames { get; init; }

    public bool Loop { get; init; }

    /// <summary>By "all", one view, or several as in "down,up"; the first that names a part counts.</summary>
    [JsonExtensionData]
    public Dictionary<string, JsonElement> Views { get; init; } = [];
}
