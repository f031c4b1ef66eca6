using System.Numerics;
using System.Text.Json;

namespace Engine.Assets;

/// <summary>
/// A scene object in the files of templates and scenes. Components are listed by type name with their properties. See <see
/// cref="AssetParts"/> for references to assets. References to other components are the names of their objects.
/// </summary>
sealed record ObjectText
{
    public string Name { get; init; } = "";

    public bool Active { get; init; } = true;

    /// <summary>The layer's name. Empty means the default layer.</summary>
    public string Layer { get; init; } = "";

    public Vector3 Position { get; init; }

    /// <summary>In degrees.</summary>
    public Vector3 Angles { get; init; }

    public Vector3 Scale { get; init; } = Vector3.One;

    public Dictionary<string, Dictionary<string, JsonElement>> Components { get; init; } = [];

    public List<ObjectText> Children { get; init; } = [];
}
