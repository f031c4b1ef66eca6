using System.Reflection;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>One of several methods with the same name.</summary>
sealed class Overload
{
    readonly MethodBase method;
    readonly int firstArgument;
    readonly Type[] types;
    readonly int required;

    /// <summary>The element type of a "params" parameter.</summary>
    readonly Type? rest;

    LuaCallback? call;

    public Overload(MethodBase method)
    {
        this.method = method;
        firstArgument = method is MethodInfo { IsStatic: false } ? 2 : 1;
        var inputs = method.GetParameters().Where(p => !p.IsOut).ToArray();
        if (inputs is [.., var last] && last.IsDefined(typeof(ParamArrayAttribute)))
        {
            rest = last.ParameterType.GetElementType();
            inputs = inputs[..^1];
        }
        types = [.. inputs.Select(p => p.ParameterType.IsByRef ? p.ParameterType.GetElementType()! : p.ParameterType)];
        required = Array.FindLastIndex(inputs, p => !p.HasDefaultValue) + 1;
    }

    public int Call(LuaEnv env, nint lua) => (call ??= MemberCompiler.Method(method))(env, lua);

    /// <summary>Rates how well the arguments on the stack fit. An overload without unused parameters gets a bonus.</summary>
    public int Fit(LuaEnv env, nint lua)
    {
        int given = lua_gettop(lua) - firstArgument + 1;
        if (given < required || given > types.Length && rest == null && !IsNil(lua, given - 1))
            return LuaEnv.NoFit;
        int total = given == types.Length && rest == null ? 1 : 0;
        for (int i = 0; i < given; i++)
        {
            int fit = Fit(env, lua, i);
            if (fit == LuaEnv.NoFit)
                return LuaEnv.NoFit;
            total += 2 * fit;
        }
        return total;
    }

    int Fit(LuaEnv env, nint lua, int place)
    {
        var type = place < types.Length ? types[place] : rest;

        // Scripts often pass nil for optional arguments.
        if (place >= required && IsNil(lua, place))
            return type == null ? LuaEnv.Forced : LuaEnv.Converted;
        return type == null ? LuaEnv.NoFit : env.Fit(lua, firstArgument + place, type);
    }

    bool IsNil(nint lua, int place) => lua_type(lua, firstArgument + place) == LuaType.Nil;
}
