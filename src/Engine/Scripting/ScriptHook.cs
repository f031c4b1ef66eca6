using Hooks;

namespace Engine.Scripting;

/// <summary>Calls a script function instead of a method.</summary>
sealed class ScriptHook(LuaFunction function) : Hook
{
    bool letNextThrough;

    /// <summary>Makes the next call of the hooked method run its original body.</summary>
    public static void LetThrough(Hook? hook)
    {
        if (hook is ScriptHook scriptHook)
            scriptHook.letNextThrough = true;
    }

    /// <summary>Other threads can't run scripts, so they run the original body.</summary>
    public override bool Enter()
    {
        if (!function.Environment.CanRun)
            return false;
        bool handles = !letNextThrough;
        letNextThrough = false;
        return handles;
    }

    public override T? Call<T>(object?[] arguments, int outputs) where T : default
    {
        object?[] results = Call(arguments, outputs, firstOutput: 1);
        return Output<T>(results.FirstOrDefault());
    }

    public override void Run(object?[] arguments, int outputs) => Call(arguments, outputs, firstOutput: 0);

    public override T? Output<T>(object? value) where T : default =>
        value is T fitting ? fitting : function.Environment.ConvertTo<T>(value);

    /// <summary>Returns all results of the function.</summary>
    /// <param name="firstOutput">The index of the first result that is the new value of a ref or out parameter.</param>
    object?[] Call(object?[] arguments, int outputs, int firstOutput)
    {
        object?[] results = function.Call(arguments.AsSpan(..^outputs));
        for (int i = 0; i < outputs && firstOutput + i < results.Length; i++)
            arguments[^(outputs - i)] = results[firstOutput + i];
        return results;
    }
}
