using System.Reflection;

namespace Game;

/// <summary>All classes of one kind that plug into a tool, by the keys under which saved files know them. Those create no others.</summary>
public sealed class MakersClasses<T> where T : class
{
    readonly Dictionary<string, Type> types = GameLibraries.All.SelectMany(library => library.GetTypes())
        .Where(type => type.IsSubclassOf(typeof(T)) && !type.IsAbstract).ToDictionary(MakersClasses.KeyOf);

    public bool Knows(string key) => types.ContainsKey(Full(key));

    /// <exception cref="KeyNotFoundException">No class has this key.</exception>
    public Type this[string key] => types[Full(key)];

    /// <inheritdoc cref="this"/>
    public T Create(string key) => (T)Activator.CreateInstance(this[key])!;

    /// <summary>Some classes have lost their namespace or got one since files were saved, and those of other tools leave it out.</summary>
    string Full(string key) => types.ContainsKey(key) ? key : types.Keys.FirstOrDefault(known =>
        key.StartsWith('.') && known.EndsWith(key, StringComparison.Ordinal)
        || known.StartsWith('.') && key.EndsWith(known, StringComparison.Ordinal)) ?? key;

    /// <summary>The keys of the classes that bear a mark.</summary>
    public List<string> KeysWith<TMark>() where TMark : Attribute =>
        [.. types.Where(one => one.Value.IsDefined(typeof(TMark), inherit: false)).Select(one => one.Key)];

    /// <summary>What classes say of themselves, by their keys and then by languages.</summary>
    public Dictionary<string, Dictionary<string, TMark>> Marks<TMark>() where TMark : InLanguageAttribute => KeysWith<TMark>()
        .ToDictionary(key => key, key => types[key].GetCustomAttributes<TMark>(inherit: false).ToDictionary(mark => mark.lang));

    /// <summary>What a class says of itself in any language.</summary>
    public TMark? MarkOf<TMark>(string key) where TMark : Attribute => this[key].GetCustomAttribute<TMark>(inherit: false);

    /// <summary>The classes that have a place in the menu of a language, in its order.</summary>
    /// <param name="lang">"Chinese" or "English".</param>
    /// <returns>Classes without a description have an empty one.</returns>
    public List<(string Path, string Key, string Description)> GetMenu(string lang)
    {
        var descriptions = Marks<DescriptionAttribute>();
        return
        [
            .. from one in Marks<TypeTreeAttribute>()
               where one.Value.ContainsKey(lang)
               orderby one.Value[lang].treePath
               select (one.Value[lang].treePath, one.Key, descriptions.GetValueOrDefault(one.Key)?.GetValueOrDefault(lang)?.desc ?? ""),
        ];
    }
}

public static class MakersClasses
{
    /// <summary>Without a namespace it begins with a full stop.</summary>
    public static string KeyOf(Type type) => $"{type.Namespace}.{type.Name}";
}
