namespace Hooks;

/// <summary>Runs in place of a method's own body. Every replaceable method asks the hook it has, if one was set.</summary>
/// <remarks>
/// The weaver starts each method with <c>if (hook != null &amp;&amp; hook.Enter()) return hook.Call&lt;T&gt;(arguments, n);</c>
/// where the arguments begin with the object itself, unless the method is static, and end with n places for the new values
/// of the ref and out parameters: a ref parameter for which the hook has none keeps its own.
/// </remarks>
public abstract class Hook
{
    /// <summary>Whether this call is the hook's, rather than the built-in body's.</summary>
    public abstract bool Enter();

    /// <summary>Runs in place of a method that returns a value.</summary>
    public abstract T? Call<T>(object?[] arguments, int outputs);

    /// <summary>Runs in place of a method that returns nothing, or after the body of a constructor.</summary>
    public abstract void Run(object?[] arguments, int outputs);

    /// <summary>The value that the hook left for a ref or out parameter, as the parameter's type.</summary>
    public abstract T? Output<T>(object? value);
}
