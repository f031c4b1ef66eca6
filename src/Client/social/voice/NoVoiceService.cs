/*
 * Generates a proxy at run time whose calls end in Invoke, which picks the answer by return type
 * alone.
 */
using System.Reflection;

namespace Game;

/// <summary>Stands in for a missing <see cref="IXQFContext"/>. All requests fail.</summary>
[NotReplaceable]
public class NoVoiceService : DispatchProxy
{
    const int Failed = -1;

    public static IXQFContext Create() => Create<IXQFContext, NoVoiceService>();

    protected override object? Invoke(MethodInfo? targetMethod, object?[]? args)
    {
        var result = targetMethod!.ReturnType;
        if (result == typeof(int))
            return Failed;
        // Lets chained calls such as GetPttCtrl().ApplyPTTAuthbuffer(...) end in a failure code
        // instead of a null reference.
        if (result.IsInterface)
            return Create(result, typeof(NoVoiceService));
        return result == typeof(void) ? null : Activator.CreateInstance(result);
    }
}
