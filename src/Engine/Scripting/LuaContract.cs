using System.Reflection;

namespace Engine.Scripting;

/// <summary>
/// Stands for an interface whose methods are functions of a Lua table, called with the table first. Those that it lacks do nothing,
/// and none does once its environment has ended.
/// </summary>
public class LuaContract : DispatchProxy
{
    LuaTable table = null!;

    /// <summary>Exported interfaces that only tell something can be had so.</summary>
    internal static bool CanBe(Type type) => type.IsInterface && !type.IsGenericType && type.GetCustomAttribute<ForScriptsAttribute>() != null
        && type.GetMethods().All(static method => method.ReturnType == typeof(void));

    internal static object Of(Type type, LuaTable table)
    {
        object made = Create(type, typeof(LuaContract));
        ((LuaContract)made).table = table;
        return made;
    }

    protected override object? Invoke(MethodInfo? targetMethod, object?[]? args)
    {
        if (!table.Environment.Ended && table.TryGet(targetMethod!.Name, out LuaFunction? function))
            function!.Call([table, .. args ?? []]);
        return null;
    }
}
