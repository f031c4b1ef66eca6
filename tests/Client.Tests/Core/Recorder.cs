using System.Reflection;

namespace Game.Tests;

/// <summary>Implements any interface and records the calls. Members that return the client's interfaces return recorders, too.</summary>
public class Recorder : DispatchProxy
{
    /// <summary>The calls in order, as "Interface.Method". Reading a property doesn't count.</summary>
    public static List<string> Calls { get; } = [];

    /// <summary>Return values by "Interface.Member".</summary>
    public static Dictionary<string, Func<object?>> Results { get; } = [];

    /// <summary>Actions to run when a member is called, before it returns.</summary>
    public static Dictionary<string, Action> Actions { get; } = [];

    /// <summary>Callbacks that get the arguments of a member.</summary>
    public static Dictionary<string, Action<object?[]>> Handlers { get; } = [];

    static readonly Dictionary<string, object> children = [];

    string name = "";

    public static T Of<T>() => (T)Of(typeof(T));

    public static object Of(Type type)
    {
        object proxy = Create(type, typeof(Recorder));
        ((Recorder)proxy).name = type.Name;
        return proxy;
    }

    /// <summary>Returns the recorded calls, and clears them.</summary>
    public static string Take()
    {
        string calls = string.Join(' ', Calls);
        Calls.Clear();
        return calls;
    }

    protected override object? Invoke(MethodInfo? method, object?[]? args)
    {
        bool isGetter = method!.Name.StartsWith("get_", StringComparison.Ordinal);
        string member = $"{name}.{(isGetter ? method.Name[4..] : method.Name)}";
        if (!isGetter)
            Calls.Add(member);
        if (Actions.TryGetValue(member, out var action))
            action();
        if (Handlers.TryGetValue(member, out var handler))
            handler(args!);
        if (Results.TryGetValue(member, out var result))
            return result();
        var type = method.ReturnType;
        if (type.IsInterface && type.Assembly == typeof(GameApp).Assembly)
            return children.TryGetValue(member, out object? child) ? child : children[member] = Of(type);
        return type.IsValueType && type != typeof(void) ? Activator.CreateInstance(type) : null;
    }
}
