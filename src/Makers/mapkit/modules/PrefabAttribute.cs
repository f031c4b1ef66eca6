namespace GKMap;

/// <summary>The template that shows authors where a module is.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class PrefabAttribute(string prefabPath) : Attribute
{
    public string prefabPath { get; } = prefabPath;
}
