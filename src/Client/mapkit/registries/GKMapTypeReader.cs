using System.Reflection;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>The styles that makers may choose from, with what they say of themselves.</summary>
[NotReplaceable]
public abstract class GKMapTypeReader<T, TType, TDescription> : GKMapClassReader<T>
    where T : Component
    where TType : GeneralTypeAttribute
    where TDescription : GeneralDescriptionAttribute
{
    readonly Dictionary<string, Dictionary<string, string>> descriptions = [];

    protected GKMapTypeReader()
    {
        bool chosen = false;
        foreach (var (key, type) in types)
        {
            descriptions.Add(key, type.GetCustomAttributes<TDescription>(inherit: false).ToDictionary(one => one.lang, one => one.desc));
            if (type.GetCustomAttribute<TType>(inherit: false) is not { } marking || chosen && !marking.isDefault)
                continue;
            defaultType = key;
            chosen = true;
        }
    }

    /// <summary>The last class that says it is, or else the first that says anything.</summary>
    public string defaultType { get; } = "";

    /// <returns>An empty text where the class has none in that language.</returns>
    public string GetDescription(string key, string language) =>
        descriptions.GetValueOrDefault(key)?.GetValueOrDefault(language) ?? "";
}

[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public abstract class GeneralTypeAttribute(string _name, bool _isDefault) : Attribute
{
    public string name { get; } = _name;
    public bool isDefault { get; } = _isDefault;
}

/// <summary>What a class is, in one language.</summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true, Inherited = false)]
public abstract class GeneralDescriptionAttribute(string _desc, string _lang) : Attribute
{
    public string desc { get; } = _desc;
    public string lang { get; } = _lang;
}
