namespace Game;

/// <summary>The base of attributes with a text in one language.</summary>
/// <param name="lang">"Chinese" or "English".</param>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true, Inherited = false)]
public abstract class InLanguageAttribute(string lang) : Attribute
{
    public string lang { get; } = lang;
}

/// <summary>The path of a class in the menu of a tool, with slashes between the levels.</summary>
public class TypeTreeAttribute(string treePath, string lang) : InLanguageAttribute(lang)
{
    public string treePath { get; } = treePath;
}

/// <summary>The description of a class.</summary>
public class DescriptionAttribute(string desc, string lang) : InLanguageAttribute(lang)
{
    public string desc { get; } = desc;
}

/// <summary>The icon of a class in menus.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public class IconAttribute(string iconPath) : Attribute
{
    public string iconPath { get; } = iconPath;
}
