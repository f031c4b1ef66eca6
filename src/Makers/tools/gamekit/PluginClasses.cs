using System.Reflection;

namespace Game;

/// <summary>
/// All classes derived from a base class, by the keys that saved files use for them. Files can't create any other classes.
/// </summary>
public sealed class PluginClasses<T> where T : class
{
    readonly Dictionary<string, Type> types = GameLibraries.All.SelectMany(library => library.GetTypes())
        .Where(type => type.IsSubclassOf(typeof(T)) && !type.IsAbstract).ToDictionary(PluginClasses.KeyOf);

    public bool Contains(string key) => types.ContainsKey(FindFullKey(key));

    /// <exception cref="KeyNotFoundException">No class has this key.</exception>
    public Type this[string key] => types[FindFullKey(key)];

    /// <inheritdoc cref="this"/>
    public T Create(string key) => (T)Activator.CreateInstance(this[key])!;

    /// <summary>
    /// A key with a namespace also matches one without, if the class has the same name. Older files and files of other tools need this.
    /// </summary>
    string FindFullKey(string key) => types.ContainsKey(key) ? key : types.Keys.FirstOrDefault(candidate =>
        key.StartsWith('.') && candidate.EndsWith(key, StringComparison.Ordinal)
        || candidate.StartsWith('.') && key.EndsWith(candidate, StringComparison.Ordinal)) ?? key;

    /// <summary>Returns the keys of the classes with an attribute.</summary>
    public List<string> GetKeysWith<TAttribute>() where TAttribute : Attribute =>
        [.. types.Where(type => type.Value.IsDefined(typeof(TAttribute), inherit: false)).Select(type => type.Key)];

    /// <summary>Returns the class that is marked as the default. If there are several, the last one wins, so plugins can replace it.</summary>
    public string GetDefaultKey<TAttribute>() where TAttribute : GKMap.GeneralTypeAttribute
    {
        var keys = GetKeysWith<TAttribute>();
        return keys.FindLast(key => GetAttribute<TAttribute>(key)!.isDefault) ?? keys[0];
    }

    /// <summary>Returns an attribute of all classes that have it, by key and language.</summary>
    public Dictionary<string, Dictionary<string, TAttribute>> GetAttributes<TAttribute>() where TAttribute : InLanguageAttribute =>
        GetKeysWith<TAttribute>().ToDictionary(key => key, key => types[key]
            .GetCustomAttributes<TAttribute>(inherit: false).ToDictionary(attribute => attribute.lang));

    /// <summary>Returns an attribute of a class, or null.</summary>
    public TAttribute? GetAttribute<TAttribute>(string key) where TAttribute : Attribute =>
        this[key].GetCustomAttribute<TAttribute>(inherit: false);

    /// <summary>Returns the menu of classes in a language, sorted by path.</summary>
    /// <param name="lang">"Chinese" or "English".</param>
    /// <returns>The description is empty if a class has none.</returns>
    public List<(string Path, string Key, string Description)> GetMenu(string lang)
    {
        var descriptions = GetAttributes<DescriptionAttribute>();
        return
        [
            .. from one in GetAttributes<TypeTreeAttribute>()
               where one.Value.ContainsKey(lang)
               orderby one.Value[lang].treePath
               select (one.Value[lang].treePath, one.Key, descriptions.GetValueOrDefault(one.Key)?.GetValueOrDefault(lang)?.desc ?? ""),
        ];
    }
}

public static class PluginClasses
{
    /// <summary>Begins with a full stop if the class has no namespace.</summary>
    public static string KeyOf(Type type) => $"{type.Namespace}.{type.Name}";
}
