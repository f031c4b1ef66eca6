namespace GKMap;

/// <summary>The template of which modules of a class are made, so that makers see where they stand.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class PrefabAttribute(string prefabPath) : Attribute
{
    public string prefabPath { get; } = prefabPath;
}
