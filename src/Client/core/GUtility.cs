using System.Reflection;
using Engine;

namespace Game;

/// <summary>Finds methods by name or attribute, and caches them by type.</summary>
[NotReplaceable]
public static class GUtility
{
    const BindingFlags AllMethods = BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public
        | BindingFlags.NonPublic | BindingFlags.FlattenHierarchy;

    static readonly Dictionary<Type, MethodInfo[]> methodsOfTypes = [];
    static readonly Dictionary<Type, Dictionary<MethodInfo, List<GCoreBaseAttribute>>> attributesOfTypes = [];

    /// <summary>Registers the methods of an object that have a <see cref="GCoreBaseAttribute"/>.</summary>
    public static void Inject(object target) =>
        DoInjectEachMethod(target, static (target, attribute, method) => attribute.InjectMethod(target, method));

    public static void UnInject(object target)
    {
        if (!GCore.BDestroyed)
            DoInjectEachMethod(target, static (target, attribute, method) => attribute.UnInjectMethod(target, method));
    }

    public static void DoInjectEachMethod(object target, Action<object, GCoreBaseAttribute, MethodInfo> operation)
    {
        foreach (var (method, attributes) in GetAttributes(target.GetType()))
        {
            foreach (var attribute in attributes)
                operation(target, attribute, method);
        }
    }

    public static MethodInfo[] GetMethods(Type type)
    {
        if (!methodsOfTypes.TryGetValue(type, out var methods))
            methodsOfTypes[type] = methods = type.GetMethods(AllMethods);
        return methods;
    }

    public static List<GCoreBaseAttribute> GetMethodAttribute(MethodInfo method) =>
        [.. method.GetCustomAttributes<GCoreBaseAttribute>(inherit: true)];

    /// <summary>Returns the methods that have attributes. All objects of a type share the attribute objects.</summary>
    public static Dictionary<MethodInfo, List<GCoreBaseAttribute>> GetAttributes(Type type)
    {
        if (!attributesOfTypes.TryGetValue(type, out var attributes))
        {
            attributesOfTypes[type] = attributes = type.GetMethods(AllMethods)
                .Where(static method => method.IsDefined(typeof(GCoreBaseAttribute), inherit: true))
                .ToDictionary(static method => method, GetMethodAttribute);
        }
        return attributes;
    }

    /// <summary>Returns the first method with that name that accepts the arguments.</summary>
    public static MethodInfo? GetMethod(Type type, string name, params object?[] args)
    {
        foreach (var method in GetMethods(type))
        {
            if (method.Name == name && Accepts(method.GetParameters(), args))
                return method;
        }
        return null;
    }

    /// <summary>
    /// Whether the argument's class is the parameter's class or inherits from it. Only compares names without namespaces, so classes with
    /// the same name are interchangeable.
    /// </summary>
    public static bool BBaseType(Type? parameter, Type? argument)
    {
        for (; parameter != null && argument != null; argument = argument.BaseType)
        {
            if (argument.Name == parameter.Name)
                return true;
        }
        return false;
    }

    public static void CallFunc(object target, string name, params object?[] args)
    {
        var method = GetMethod(target.GetType(), name, args);
        if (method == null)
            Log.Info($"State 没有{name}函数:{target.GetType().Name}"); // "The state has no such method"
        else
            method.Invoke(target, BindingFlags.DoNotWrapExceptions, null, args, null);
    }

    internal static bool Accepts(ParameterInfo[] parameters, object?[] args)
    {
        if (parameters.Length != args.Length)
            return false;
        for (int i = 0; i < args.Length; i++)
        {
            if (args[i] != null && !BBaseType(parameters[i].ParameterType, args[i]!.GetType()))
                return false;
        }
        return true;
    }
}
