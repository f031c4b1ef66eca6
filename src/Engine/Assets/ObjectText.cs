using System.Numerics;
using System.Text.Json;

namespace Engine.Assets;

/// <summary>
/// A scene object as the files of templates and scenes tell it. Components stand by their type's name with what shall be
/// set on them; assets they use are named as <see cref="AssetParts"/> says.
/// </summary>
sealed record ObjectText
{
    public string Name { get; init; } = "";

    public bool Active { get; init; } = true;

    /// <summary>By its name; empty is the usual one.</summary>
    public string Layer { get; init; } = "";

    public Vector3 Position { get; init; }

    /// <summary>In degrees.</summary>
    public Vector3 Angles { get; init; }

    public Vector3 Scale { get; init; } = Vector3.One;

    public Dictionary<string, Dictionary<string, JsonElement>> Components { get; init; } = [];

    public List<ObjectText> Children { get; init; } = [];
}
