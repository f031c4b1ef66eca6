namespace Engine;

/// <summary>Marks a private field that <see cref="SavedObject"/> includes.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class SavedAttribute : Attribute;
