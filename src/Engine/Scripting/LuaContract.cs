using System.Reflection;

namespace Engine.Scripting;

/// <summary>
/// Implements an interface with the functions of a Lua table, which get the table as their first argument. Methods without a
/// function do nothing. After the environment was disposed, no method does anything.
/// </summary>
public class LuaContract : DispatchProxy
{
    LuaTable table = null!;

    /// <summary>Whether a table can implement the interface: it must be exported, and its methods return nothing.</summary>
    internal static bool CanImplement(Type type) =>
        type.IsInterface && !type.IsGenericType && type.GetCustomAttribute<ForScriptsAttribute>() != null
        && type.GetMethods().All(static method => method.ReturnType == typeof(void));

    internal static object Of(Type type, LuaTable table)
    {
        object contract = Create(type, typeof(LuaContract));
        ((LuaContract)contract).table = table;
        return contract;
    }

    protected override object? Invoke(MethodInfo? targetMethod, object?[]? args)
    {
        if (!table.Environment.Disposed && table.TryGet(targetMethod!.Name, out LuaFunction? function))
            function!.Call([table, .. args ?? []]);
        return null;
    }
}
