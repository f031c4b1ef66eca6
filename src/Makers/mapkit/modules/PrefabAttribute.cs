namespace GKMap;

/// <summary>The template that represents modules of this class on the map.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class PrefabAttribute(string prefabPath) : Attribute
{
    public string prefabPath { get; } = prefabPath;
}
