/*
 * Rates and calls one candidate for Overloads, which asks each candidate for its Fit and then uses
 * Call on the best. The constructor reduces the parameters to what a script has to pass, and both
 * Fit methods compare the Lua stack with that.
 */
using System.Reflection;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>One of several methods with the same name.</summary>
sealed class Overload
{
    readonly MethodBase method;
    /// <summary>
    /// The stack index of the first parameter. It is 2 for instance methods, whose object is at 1,
    /// and 1 for static methods and constructors.
    /// </summary>
    readonly int firstArgument;
    readonly Type[] types;
    readonly int required;

    /// <summary>The element type of a "params" parameter.</summary>
    readonly Type? paramsType;

    /// <summary>
    /// Compiled at the first call, so overloads that are never chosen cost nothing.
    /// </summary>
    LuaCallback? call;

    public Overload(MethodBase method)
    {
        this.method = method;
        firstArgument = method is MethodInfo { IsStatic: false } ? 2 : 1;
        var inputs = method.GetParameters().Where(p => !p.IsOut).ToArray();
        if (inputs is [.., var last] && last.IsDefined(typeof(ParamArrayAttribute)))
        {
            paramsType = last.ParameterType.GetElementType();
            inputs = inputs[..^1];
        }
        types = [.. inputs.Select(p => p.ParameterType.IsByRef ? p.ParameterType.GetElementType()! : p.ParameterType)];
        // For (int a, int b = 5) the last parameter without a default has index 0, so 1 is
        // required. If there is none, -1 + 1 gives 0.
        required = Array.FindLastIndex(inputs, p => !p.HasDefaultValue) + 1;
    }

    public int Call(LuaEnv env, nint lua) => (call ??= MemberCompiler.Method(method))(env, lua);

    /// <summary>Rates how well the arguments on the stack fit. An overload without unused parameters gets a bonus.</summary>
    public int Fit(LuaEnv env, nint lua)
    {
        int argumentCount = lua_gettop(lua) - firstArgument + 1;
        // Surplus arguments pass here if the last one is nil; the loop then rejects any that
        // aren't nil.
        if (argumentCount < required || argumentCount > types.Length && paramsType == null && !IsNil(lua, argumentCount - 1))
            return LuaEnv.NoFit;
        int total = argumentCount == types.Length && paramsType == null ? 1 : 0;
        for (int i = 0; i < argumentCount; i++)
        {
            int fit = Fit(env, lua, i);
            if (fit == LuaEnv.NoFit)
                return LuaEnv.NoFit;
            // Doubling keeps the bonus of 1 a mere tie-breaker: fits that add up to 3 give 6 or 7,
            // but never reach the 8 of a sum of 4.
            total += 2 * fit;
        }
        return total;
    }

    int Fit(LuaEnv env, nint lua, int index)
    {
        // Null means that the argument is beyond the last parameter.
        var type = index < types.Length ? types[index] : paramsType;

        // Scripts often pass nil for optional arguments.
        if (index >= required && IsNil(lua, index))
            return type == null ? LuaEnv.Forced : LuaEnv.Converted;
        return type == null ? LuaEnv.NoFit : env.Fit(lua, firstArgument + index, type);
    }

    bool IsNil(nint lua, int index) => lua_type(lua, firstArgument + index) == LuaType.Nil;
}
