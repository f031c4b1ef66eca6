using System.Reflection;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>
/// A C# function for scripts. Its arguments are on Lua's stack, from index 1. It pushes its results and returns their number.
/// </summary>
delegate int LuaCallback(LuaEnv env, nint lua);

/// <summary>Calls from C# to Lua and back.</summary>
public sealed unsafe partial class LuaEnv
{
    /// <summary>How many values Lua's stack must have room for, beside the arguments.</summary>
    const int SpareStack = 40;

    readonly List<LuaCallback> callbacks = [];
    readonly int errorHandler;

    /// <summary>The coroutine that called the running C# function. Calls back into Lua run on it too.</summary>
    nint current;

    /// <summary>The number of C# functions that scripts have called and that are still running.</summary>
    int nestedCallbacks;

    /// <summary>Starts a call from C#. Push the arguments on the returned stack, then call one of the End methods.</summary>
    internal nint Begin(LuaFunction function, int arguments)
    {
        CheckAccess();
        nint lua = current;
        if (lua_checkstack(lua, arguments + SpareStack) == 0)
            throw new LuaException("Lua's stack is full");
        lua_rawgeti(lua, Registry, errorHandler);
        lua_rawgeti(lua, Registry, function.Id);
        return lua;
    }

    internal void End(nint lua, int arguments)
    {
        Invoke(lua, arguments, 0);
        Finish(lua, 0);
    }

    internal T? End<T>(nint lua, int arguments)
    {
        Invoke(lua, arguments, 1);
        try
        {
            return Read<T>(lua, -1);
        }
        finally
        {
            Finish(lua, 1);
        }
    }

    internal object?[] EndWithAll(nint lua, int arguments)
    {
        int indexBeforeResults = lua_gettop(lua) - arguments - 1;
        Invoke(lua, arguments, AllResults);
        object?[] results = new object?[lua_gettop(lua) - indexBeforeResults];
        for (int i = 0; i < results.Length; i++)
            results[i] = ReadObject(lua, indexBeforeResults + 1 + i);
        Finish(lua, results.Length);
        return results;
    }

    /// <summary>Runs the call. If it succeeds, its results stay on the stack until Finish is called.</summary>
    internal void Invoke(nint lua, int arguments, int results)
    {
        int errorHandlerIndex = -arguments - 2; // Below the function and its arguments.
        int status = lua_pcallk(lua, arguments, results, errorHandlerIndex, 0, 0);
        if (status != 0)
        {
            // Normally, Explain has already turned the error into an exception. It can't run if Lua's stack is full, for example.
            var error = ReadObject(lua, -1) as Exception ?? new LuaException(MessageOf(lua, -1));
            Finish(lua, 1);
            throw error;
        }
    }

    /// <summary>Removes the results and the error handler from the stack.</summary>
    internal void Finish(nint lua, int results)
    {
        Pop(lua, results + 1);
        if (disposed)
            CloseWhenIdle();
    }

    /// <summary>Calls a function with two arguments. Returns false if the result is nil or can't be converted to T.</summary>
    internal bool TryCall<T>(LuaFunction function, object first, object second, out T? result)
    {
        nint lua = Begin(function, 2);
        PushObject(lua, first);
        PushObject(lua, second);
        Invoke(lua, 2, 1);
        bool fits = lua_type(lua, -1) > LuaType.Nil && Fit(lua, -1, typeof(T)) > 0;
        result = fits ? Read<T>(lua, -1) : default;
        Finish(lua, 1);
        return fits;
    }

    internal LuaFunction Function(LuaCallback callback)
    {
        PushFunction(current, callback);
        return (LuaFunction)PopReference(current);
    }

    internal void PushFunction(nint lua, LuaCallback callback)
    {
        lua_pushinteger(lua, callbacks.Count);
        lua_pushcclosure(lua, &Dispatch, 1);
        callbacks.Add(callback);
    }

    /// <summary>All calls from scripts to C# go through here.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int Dispatch(nint lua)
    {
        var env = Of(lua);
        nint outer = env.current;
        env.current = lua;
        env.nestedCallbacks++;
        int results = 0;
        Exception? failure = null;
        try
        {
            results = env.callbacks[(int)lua_tointegerx(lua, FirstUpvalue, null)](env, lua);
        }
        catch (Exception e)
        {
            failure = e is TargetInvocationException { InnerException: { } inner } ? inner : e;
        }
        if (failure != null)
        {
            // Lua closes the pushed exception after this method has returned, and __close raises it as an error.
            env.PushHandle(lua, failure);
            lua_toclose(lua, -1);
        }
        env.nestedCallbacks--;
        env.current = outer;
        return results;
    }

    /// <summary>Turns an error value into an exception with a stack trace of the scripts.</summary>
    int Explain(nint lua)
    {
        luaL_traceback(lua, lua, null, 1);
        string trace = Read<string>(lua, -1) ?? "";
        PushHandle(lua, new LuaException(MessageOf(lua, 1), trace, ReadObject(lua, 1) as Exception));
        return 1;
    }

    string MessageOf(nint lua, int index) => lua_type(lua, index) switch
    {
        LuaType.String => Read<string>(lua, index)!,
        LuaType.UserData when ReadObject(lua, index) is Exception exception => exception.Message,
        _ => ReadObject(lua, index)?.ToString() ?? "nil",
    };
}
