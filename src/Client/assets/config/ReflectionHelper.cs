/*
 * Answers questions about types at run time: which FieldType an editor should use for a type,
 * whether a type name exists, what its default value is and which attributes it has.
 * GetFieldTypeMapping is the central part. It looks up plain types in a table and derives list
 * types from their element type by arithmetic on the enum, so it depends on the order of the
 * FieldType members.
 */
using System.Collections.Frozen;
using System.Numerics;
using System.Reflection;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Provides type information for config editors.</summary>
[NotReplaceable]
public static class ReflectionHelper
{
    /// <summary>The difference between the <see cref="FieldType"/> of a value and that of a list of such values.</summary>
    const int ListOffset = 9;

    static readonly FrozenDictionary<Type, FieldType> kinds = new Dictionary<Type, FieldType>
    {
        [typeof(int)] = FieldType.INT,
        [typeof(string)] = FieldType.STRING,
        [typeof(float)] = FieldType.FLOAT,
        [typeof(bool)] = FieldType.BOOL,
        [typeof(Vector2)] = FieldType.VECTOR2,
        [typeof(Vector3)] = FieldType.VECTOR3,
        [typeof(Vector4)] = FieldType.VECTOR4,
        [typeof(Color)] = FieldType.COLOR,
        [typeof(Bounds)] = FieldType.BOUNDS,
        [typeof(Curve)] = FieldType.ANIMATIONCURVE,
    }.ToFrozenDictionary();

    /// <summary>The types of fields in the editor. Those with GEN_ are lists.</summary>
    public enum FieldType
    {
        /// <summary>
        /// The first nine members and their lists must stay in the same order, ListOffset apart:
        /// INT is 10001, and 10001 + 9 = 10010 is GEN_INT. A member inserted among them shifts the
        /// lists and breaks GetFieldTypeMapping.
        /// </summary>
        INT = 10001,
        STRING,
        FLOAT,
        BOOL,
        VECTOR2,
        VECTOR3,
        VECTOR4,
        COLOR,
        BOUNDS,
        GEN_INT,
        GEN_STRING,
        GEN_FLOAT,
        GEN_BOOL,
        GEN_VECTOR2,
        GEN_VECTOR3,
        GEN_VECTOR4,
        GEN_COLOR,
        GEN_BOUNDS,
        /// <summary>
        /// From here on, a list directly follows its element type instead of being ListOffset away,
        /// so GetFieldTypeMapping names these pairs explicitly.
        /// </summary>
        ANIMATIONCURVE,
        GEN_ANIMATIONCURVE,
        ENUM,
        GEN_ENUM,
    }

    /// <summary>
    /// Unlike Type.IsSubclassOf, this is also true for the type itself. Implemented interfaces
    /// don't count.
    /// </summary>
    public static bool IsSubclassOf(Type type, Type parent) => type == parent || type.IsSubclassOf(parent);

    public static bool IsAssignableFrom(Type type, Type from) => type.IsAssignableFrom(from);

    public static T? GetAttribute<T>(Type type) where T : Attribute =>
        type.GetCustomAttributes(typeof(T), inherit: true).FirstOrDefault() as T;

    /// <param name="member">A type, a field or a property.</param>
    public static bool IsDefined(MemberInfo member, Type attribute) => member.IsDefined(attribute, inherit: true);

    /// <summary>
    /// Does nothing if there is no public property of that name with a setter. A value of the wrong
    /// type throws.
    /// </summary>
    public static void SetProperty(object target, string name, object? value) => target.GetType().GetProperties()
        .FirstOrDefault(property => property.Name == name && property.CanWrite)?.SetValue(target, value);

    public static bool IsTypeValid(string name)
    {
        try
        {
            // The game's own assembly comes first. Type.GetType then also finds core library types
            // and names that include an assembly.
            return (GetCurrentAssemblyType(name) ?? Type.GetType(name)) != null;
        }
        catch (Exception e) when (e is ArgumentException or IOException or TypeLoadException or BadImageFormatException)
        {
            // Malformed names and assemblies that can't be loaded count as invalid names.
            return false;
        }
    }

    public static bool IsPrimitive(Type type) => type.IsPrimitive;

    public static bool IsValueType(Type type) => type.IsValueType;

    public static bool IsGenericType(Type type) => type.IsGenericType;

    public static object? GetDefaultValue(Type type) => type.IsValueType ? Activator.CreateInstance(type) : null;

    /// <summary>
    /// Assembly.GetType throws for an empty name, so that case returns null beforehand.
    /// </summary>
    public static Type? GetCurrentAssemblyType(string name) =>
        name == "" ? null : typeof(ReflectionHelper).Assembly.GetType(name);

    /// <summary>Types without a control of their own are edited as strings.</summary>
    public static FieldType GetFieldTypeMapping(Type type)
    {
        if (!type.IsGenericType)
            return type.IsEnum ? FieldType.ENUM : kinds.GetValueOrDefault(type, FieldType.STRING);
        // A generic type is mapped by its first type argument: List<int> gives INT and then
        // GEN_INT. In a nested list, the inner result is already above BOUNDS and stays as it is,
        // so List<List<int>> also gives GEN_INT.
        return GetFieldTypeMapping(type.GetGenericArguments()[0]) switch
        {
            FieldType.ENUM => FieldType.GEN_ENUM,
            FieldType.ANIMATIONCURVE => FieldType.GEN_ANIMATIONCURVE,
            var kind and <= FieldType.BOUNDS => kind + ListOffset,
            var kind => kind,
        };
    }
}
