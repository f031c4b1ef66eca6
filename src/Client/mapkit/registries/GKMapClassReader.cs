using Game;

namespace GKMap;

/// <summary>All classes of one kind by their keys. Saved maps create no others.</summary>
[NotReplaceable]
public class GKMapClassReader<T> where T : class
{
    protected readonly OrderedDictionary<string, Type> types =
        new(ClassKeys.DerivedFrom(typeof(T)).Where(type => !type.IsAbstract).Select(type => KeyValuePair.Create(ClassKeys.Of(type), type)));

    public bool Knows(string key) => types.ContainsKey(key);

    /// <exception cref="KeyNotFoundException">No class has this key.</exception>
    public T Create(string key) => (T)Activator.CreateInstance(types[key])!;
}
