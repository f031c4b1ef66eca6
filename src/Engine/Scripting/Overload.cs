using System.Reflection;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>One of several methods with the same name, and how well arguments fit it.</summary>
sealed class Overload
{
    readonly MethodBase method;
    readonly int firstArgument;
    readonly Type[] types;
    readonly int required;

    /// <summary>The type of all further arguments, when the last parameter takes any number.</summary>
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

    /// <summary>The sum of how well each argument fits. Of two equal forms, the one with no parameter left over wins.</summary>
    public int Fit(LuaEnv env, nint lua)
    {
        int given = lua_gettop(lua) - firstArgument + 1;
        if (given < required || given > types.Length && rest == null)
            return LuaEnv.NoFit;
        int total = given == types.Length && rest == null ? 1 : 0;
        for (int i = 0; i < given; i++)
        {
            int fit = env.Fit(lua, firstArgument + i, i < types.Length ? types[i] : rest!);
            if (fit == LuaEnv.NoFit)
                return LuaEnv.NoFit;
            total += 2 * fit;
        }
        return total;
    }
}
