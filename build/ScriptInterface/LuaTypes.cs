/*
 * Translates C# types and method signatures to annotations that Lua editors understand. Of tries a
 * series of cases, from special types to general ones, and calls itself for the types inside
 * others. Delegates go through Function, which lists parameters and results with Inputs and
 * Results and asks Of for their types. Names depend on the exported types: NameOf gives those
 * their name for scripts, and other types are described by something that scripts do see.
 */
using System.Collections;
using System.Reflection;
using Engine.Scripting;
using Google.Protobuf;

namespace ScriptInterface;

/// <summary>Converts C# types to type annotations for Lua.</summary>
sealed class LuaTypes(ExportedTypes types)
{
    /// <summary>Lua's keywords.</summary>
    public static readonly HashSet<string> Keywords =
    [
        "and", "break", "do", "else", "elseif", "end", "false", "for", "function", "goto", "if", "in", "local", "nil", "not", "or",
        "repeat", "return", "then", "true", "until", "while",
    ];

    /// <summary>The shortest name after "CS." by which scripts find the type.</summary>
    public string NameOf(Type type)
    {
        if (type.IsNested)
            return $"{NameOf(type.DeclaringType!)}.{ShortName(type)}";
        // The short name works only if the lookup finds this very type. If another one has taken
        // it, the namespace is added.
        return types.Find(ShortName(type)) == type ? ShortName(type) : $"{type.Namespace}.{ShortName(type)}";
    }

    /// <summary>The type annotation for values of a C# type.</summary>
    public string Of(Type type)
    {
        if (Nullable.GetUnderlyingType(type) is { } value)
            return Of(value) + "?";
        if (type.IsByRef)
            return Of(type.GetElementType()!);
        if (type.IsGenericParameter || type == typeof(object))
            return "any";
        // Byte arrays must be caught before the general case for arrays, which would make them
        // "integer[]".
        if (type == typeof(string) || type == typeof(byte[]) || type == typeof(ByteString))
            return "string";
        if (type == typeof(bool))
            return "boolean";
        if (type == typeof(float) || type == typeof(double))
            return "number";
        if (type == typeof(LuaTable) || type == typeof(Type))
            return "table";
        if (type == typeof(LuaFunction))
            return "function";
        // Floats and bools are primitive too and had to be handled above. Exported enums go on to
        // the end, to keep their name.
        if (type.IsPrimitive || type.IsEnum && !types.Contains(type))
            return "integer";
        if (type.IsArray)
            return Of(type.GetElementType()!) + "[]";
        if (type.IsSubclassOf(typeof(MulticastDelegate)))
            return Function(type.GetMethod("Invoke")!);
        // Any other collection with one type argument counts as a list, so HashSet<int> becomes
        // "List<integer>". With two it is a dictionary.
        if (!types.Contains(type) && type.GetGenericArguments() is { Length: 1 or 2 } items
            && typeof(IEnumerable).IsAssignableFrom(type))
            return $"{(items.Length == 1 ? "List" : "Dictionary")}<{string.Join(", ", items.Select(Of))}>";
        // A type that isn't exported takes the annotation of its first visible type, or "any" if
        // there is none.
        return types.Contains(type) ? Exported(type) : Of(types.VisibleTypesOf(type).FirstOrDefault(typeof(object)));
    }

    string Exported(Type type) => type.IsConstructedGenericType
        ? $"{NameOf(type.GetGenericTypeDefinition())}<{string.Join(", ", type.GetGenericArguments().Select(Of))}>"
        : NameOf(type);

    /// <summary>Returns the type of a method, such as "fun(count: integer): string".</summary>
    /// <param name="self">The type of the object, which becomes the first parameter. Empty for static methods.</param>
    public string Function(MethodBase method, string self = "")
    {
        // For example, "bool TryGet(string key, out int value)" gives "fun(key: string): boolean,
        // integer". A ref parameter appears on both sides, as a parameter and as a result.
        var inputs = Inputs(method).Select(p => $"{NameOf(p)}: {Of(p.ParameterType)}");
        string[] results = [.. Results(method).Select(result => Of(result.Type))];
        return $"fun({string.Join(", ", self == "" ? inputs : inputs.Prepend("self: " + self))})"
            + (results.Length > 0 ? ": " + string.Join(", ", results) : "");
    }

    public static IEnumerable<ParameterInfo> Inputs(MethodBase method) => method.GetParameters().Where(p => !p.IsOut);

    /// <summary>The return type, followed by the ref and out parameters.</summary>
    public static IEnumerable<(Type Type, string Name)> Results(MethodBase method)
    {
        // Constructors aren't MethodInfos, so they have no return type here.
        if (method is MethodInfo { ReturnType: var type } && type != typeof(void))
            yield return (type, "");
        // Parameters marked "in" are passed by reference as well, but can't return anything.
        foreach (var output in method.GetParameters().Where(p => p.ParameterType.IsByRef && !p.IsIn))
            yield return (output.ParameterType, output.Name!);
    }

    /// <summary>
    /// A parameter "end" becomes "end_", with a "?" after it if it is optional, and an unnamed
    /// first one "value0". The "..." of a params array has no other name.
    /// </summary>
    public static string NameOf(ParameterInfo parameter) =>
        parameter.IsDefined(typeof(ParamArrayAttribute)) ? "..."
        : (Keywords.Contains(parameter.Name!) ? parameter.Name + "_" : parameter.Name ?? $"value{parameter.Position}")
            + (parameter.HasDefaultValue ? "?" : "");

    /// <summary>
    /// Cuts off the number of type parameters: "List`1" becomes "List".
    /// </summary>
    static string ShortName(Type type) => type.Name.Split('`')[0];
}
