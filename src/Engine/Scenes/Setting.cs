/*
 * Finds by reflection the public instance properties and fields of a component type that can be
 * both read and written, so that code can handle components as data. Of caches the result per
 * type, and Get and Set then apply a setting to a given component.
 */
using System.Collections.Concurrent;
using System.Reflection;

namespace Engine.Scenes;

/// <summary>
/// A public property or field of a component. All settings together describe the component as data, for example in scene files.
/// </summary>
public sealed class Setting
{
    /// <summary>
    /// Threads that race for the same type may both run Find, but they all get the one array that
    /// is stored.
    /// </summary>
    static readonly ConcurrentDictionary<Type, Setting[]> cache = new();

    readonly MemberInfo member;

    Setting(MemberInfo member, Type type) => (this.member, Type) = (member, type);

    public string Name => member.Name;

    public Type Type { get; }

    /// <summary>Can be called on any thread.</summary>
    public static IReadOnlyList<Setting> Of(Type component) =>
        cache.GetOrAdd(component, static type => Find(type).ToArray());

    /// <summary>
    /// The cast holds because Find only passes properties and fields to the constructor.
    /// </summary>
    public object? Get(Component component) =>
        member is PropertyInfo property ? property.GetValue(component) : ((FieldInfo)member).GetValue(component);

    public void Set(Component component, object? value)
    {
        if (member is PropertyInfo property)
            property.SetValue(component, value);
        else
            ((FieldInfo)member).SetValue(component, value);
    }

    static IEnumerable<Setting> Find(Type component)
    {
        const BindingFlags all = BindingFlags.Instance | BindingFlags.Public;
        foreach (var property in component.GetProperties(all))
        {
            // Both accessors must be public, so a property with a private setter is skipped.
            // Indexers are skipped because Get and Set pass no index.
            if (property.GetMethod is { IsPublic: true } && property.SetMethod is { IsPublic: true }
                && property.GetIndexParameters().Length == 0)
                yield return new Setting(property, property.PropertyType);
        }
        foreach (var field in component.GetFields(all))
        {
            if (!field.IsInitOnly)
                yield return new Setting(field, field.FieldType);
        }
    }
}
