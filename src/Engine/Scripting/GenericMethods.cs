using System.Reflection;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Calls generic methods. Scripts pass the type as the first argument: <c>object:Get(CS.Light)</c>.</summary>
static class GenericMethods
{
    public static bool IsSupported(MethodInfo method) => method.IsGenericMethodDefinition && method.GetGenericArguments().Length == 1;

    /// <param name="methods">The generic overloads of a method.</param>
    /// <param name="plain">Its other overloads, called if the first argument isn't a type.</param>
    public static LuaCallback Of(MethodInfo[] methods, LuaCallback? plain)
    {
        string name = methods[0].Name;

        // If the method is called on an object, the object comes before the type.
        int index = methods[0].IsStatic && !TypeEntry.IsExtension(methods[0]) ? 1 : 2;
        Dictionary<Type, LuaCallback> callbacks = [];
        return (env, lua) =>
        {
            if (env.ReadType(lua, index) is not { } type)
                return plain?.Invoke(env, lua) ?? throw new ArgumentException($"argument {index}: '{name}' expects a type");
            if (!callbacks.TryGetValue(type, out var call))
            {
                call = Overloads.Of([.. methods.Select(m => m.MakeGenericMethod(type))], name);
                callbacks.Add(type, call);
            }

            // Remove the type from the arguments.
            lua_rotate(lua, index, -1);
            Pop(lua, 1);
            return call(env, lua);
        };
    }
}
