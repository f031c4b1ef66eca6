using Hooks;

namespace Engine.Scripting;

/// <summary>A script function in place of a method.</summary>
sealed class ScriptHook(LuaFunction function) : Hook
{
    bool original;

    /// <summary>Lets the next call of the hooked method reach its own body.</summary>
    public static void LetThrough(Hook? hook)
    {
        if (hook is ScriptHook scriptHook)
        {
            scriptHook.original = true;
        }
    }

    /// <summary>Threads other than that of the scripts run the built-in body.</summary>
    public override bool Enter()
    {
        if (!function.Environment.CanRun)
        {
            return false;
        }
        bool replaced = !original;
        original = false;
        return replaced;
    }

    public override T? Call<T>(object?[] arguments, int outputs) where T : default
    {
        object?[] results = function.Call(arguments.AsSpan(..^outputs));
        return Output<T>(Deal(results, 1, arguments, outputs));
    }

    public override void Run(object?[] arguments, int outputs) =>
        Deal(function.Call(arguments.AsSpan(..^outputs)), 0, arguments, outputs);

    public override T? Output<T>(object? value) where T : default => value is T fitting ? fitting : function.Environment.ConvertTo<T>(value);

    static object? Deal(object?[] results, int first, object?[] arguments, int outputs)
    {
        results.AsSpan(Math.Min(first, results.Length)..Math.Min(first + outputs, results.Length)).CopyTo(arguments.AsSpan(^outputs..));
        return results.FirstOrDefault();
    }
}
