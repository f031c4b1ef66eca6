using System.Reflection;
using Game;

namespace GKMap;

/// <summary>All classes of one kind by their keys, and the menu to choose from them. Saved maps create no others.</summary>
public sealed class GKMapClassReader<T> where T : class
{
    readonly Dictionary<string, Type> types =
        ClassKeys.DerivedFrom(typeof(T)).Where(type => !type.IsAbstract).ToDictionary(ClassKeys.Of);

    public bool Knows(string key) => types.ContainsKey(key);

    /// <exception cref="KeyNotFoundException">No class has this key.</exception>
    public T Create(string key) => (T)Activator.CreateInstance(types[key])!;

    /// <summary>The classes that have a place in the menu of a language, in its order.</summary>
    /// <param name="lang">"Chinese" or "English".</param>
    public List<(string Path, string Key, string Description)> GetMenu(string lang) =>
    [
        .. from one in types
           from place in one.Value.GetCustomAttributes<TypeTreeAttribute>(inherit: false)
           where place.lang == lang
           orderby place.treePath
           select (place.treePath, one.Key, GetDescription(one.Key, lang)),
    ];

    /// <returns>Empty if the class has none.</returns>
    string GetDescription(string key, string language) => types.GetValueOrDefault(key)?
        .GetCustomAttributes<DescriptionAttribute>(inherit: false).FirstOrDefault(one => one.lang == language)?.desc ?? "";
}
