namespace GKMap;

/// <summary>Where makers find a class in the menu of a language; "/" parts the levels.</summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true, Inherited = false)]
public sealed class TypeTreeAttribute(string treePath, string lang) : Attribute
{
    public string treePath { get; } = treePath;
    public string lang { get; } = lang;
}

/// <summary>What a class is for, in a language.</summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true, Inherited = false)]
public sealed class DescriptionAttribute(string desc, string lang) : Attribute
{
    public string desc { get; } = desc;
    public string lang { get; } = lang;
}
