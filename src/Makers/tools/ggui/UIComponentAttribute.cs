namespace Game;

/// <summary>On a field of a <see cref="UISkin"/>: it holds what stands at this path below the skin's object.</summary>
/// <param name="pathName">Names with slashes between them; empty is the object itself.</param>
[AttributeUsage(AttributeTargets.Field)]
public sealed class UIComponentAttribute(string pathName) : Attribute
{
    public string PathName => pathName;
}
