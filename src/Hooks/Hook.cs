namespace Hooks;

/// <summary>Runs instead of the body of a replaceable method.</summary>
/// <remarks>
/// The weaver starts each method with <c>if (hook != null &amp;&amp; hook.Enter()) return hook.Call&lt;T&gt;(arguments, n);</c>
/// The arguments start with the object, unless the method is static. The last n elements are for the new values of ref and out
/// parameters. Those of ref parameters start with the current value.
/// </remarks>
public abstract class Hook
{
    /// <summary>Whether the hook handles this call. Otherwise, the original body runs.</summary>
    public abstract bool Enter();

    /// <summary>Called instead of a method that returns a value.</summary>
    public abstract T? Call<T>(object?[] arguments, int outputs);

    /// <summary>Called instead of a method without a return value, or after a constructor.</summary>
    public abstract void Run(object?[] arguments, int outputs);

    /// <summary>Converts the new value of a ref or out parameter to its type.</summary>
    public abstract T? Output<T>(object? value);
}
