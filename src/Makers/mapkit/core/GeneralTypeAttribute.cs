namespace GKMap;

/// <summary>Names a style of maps or rooms.</summary>
/// <param name="isDefault">Whether new maps use it.</param>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public abstract class GeneralTypeAttribute(string name, bool isDefault) : Attribute
{
    public string name { get; } = name;

    public bool isDefault { get; } = isDefault;
}

/// <inheritdoc/>
public sealed class BigWorldTypeAttribute(string name = "base", bool isDefault = false) : GeneralTypeAttribute(name, isDefault);

/// <inheritdoc/>
public sealed class RoomTypeAttribute(string name = "base", bool isDefault = false) : GeneralTypeAttribute(name, isDefault);
