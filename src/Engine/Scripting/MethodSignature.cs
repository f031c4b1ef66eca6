/*
 * Builds a readable signature for a method from its name and parameter types, and compares it with
 * a given text. The private overloads of Of handle a parameter and a type, and the one for types
 * calls itself for element types and type arguments.
 */
using System.Reflection;

namespace Engine.Scripting;

/// <summary>Names an overload by its parameters, as in source code: Hit(int, string).</summary>
static class MethodSignature
{
    static readonly Dictionary<Type, string> keywords = new()
    {
        [typeof(object)] = "object", [typeof(string)] = "string", [typeof(bool)] = "bool", [typeof(char)] = "char",
        [typeof(int)] = "int", [typeof(uint)] = "uint", [typeof(long)] = "long", [typeof(ulong)] = "ulong",
        [typeof(short)] = "short", [typeof(ushort)] = "ushort", [typeof(byte)] = "byte", [typeof(sbyte)] = "sbyte",
        [typeof(float)] = "float", [typeof(double)] = "double",
    };

    public static string Of(MethodBase method) => $"{method.Name}({string.Join(", ", method.GetParameters().Select(Of))})";

    /// <summary>
    /// Spaces are ignored on both sides, so "Hit(int,string)" matches "Hit(int, string)". Case
    /// still matters.
    /// </summary>
    public static bool Matches(MethodBase method, string text) => text.Replace(" ", "") == Of(method).Replace(" ", "");

    static string Of(ParameterInfo parameter)
    {
        // IsOut and IsIn are consulted only for by-reference parameters.
        string kind = !parameter.ParameterType.IsByRef ? "" : parameter.IsOut ? "out " : parameter.IsIn ? "in " : "ref ";
        return kind + Of(parameter.ParameterType);
    }

    /// <summary>
    /// By-reference types are unwrapped first, as the caller has already written "ref", "out" or
    /// "in". The name List`1 is cut at the backtick, which gives "List&lt;int&gt;". Types without a
    /// keyword appear without their namespace.
    /// </summary>
    static string Of(Type type) =>
        type.IsByRef ? Of(type.GetElementType()!)
        : type.IsArray ? Of(type.GetElementType()!) + "[]"
        : type.IsGenericType ? $"{type.Name.Split('`')[0]}<{string.Join(", ", type.GetGenericArguments().Select(Of))}>"
        : keywords.GetValueOrDefault(type, type.Name);
}
