namespace Game;

/// <summary>What a class says of itself to makers who read one language.</summary>
/// <param name="lang">"Chinese" or "English".</param>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true, Inherited = false)]
public abstract class InLanguageAttribute(string lang) : Attribute
{
    public string lang { get; } = lang;
}

/// <summary>Where makers find a class in the menu; "/" parts the levels.</summary>
public class TypeTreeAttribute(string treePath, string lang) : InLanguageAttribute(lang)
{
    public string treePath { get; } = treePath;
}

/// <summary>What a class is for.</summary>
public class DescriptionAttribute(string desc, string lang) : InLanguageAttribute(lang)
{
    public string desc { get; } = desc;
}

/// <summary>The picture of a class in menus.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public class IconAttribute(string iconPath) : Attribute
{
    public string iconPath { get; } = iconPath;
}
