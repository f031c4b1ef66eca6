using Game;

namespace GKMap;

/// <summary>All classes of one kind by their keys. Saved maps create no others.</summary>
[NotReplaceable]
public sealed class GKMapClassReader<T> where T : class
{
    readonly Dictionary<string, Type> types =
        ClassKeys.DerivedFrom(typeof(T)).Where(type => !type.IsAbstract).ToDictionary(ClassKeys.Of);

    public bool Knows(string key) => types.ContainsKey(key);

    /// <exception cref="KeyNotFoundException">No class has this key.</exception>
    public T Create(string key) => (T)Activator.CreateInstance(types[key])!;
}
