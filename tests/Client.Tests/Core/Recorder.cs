using System.Reflection;

namespace Game.Tests;

/// <summary>Stands for any interface, writes down what is called, and answers with more of its kind.</summary>
public class Recorder : DispatchProxy
{
    /// <summary>"Interface.Method" of each call in order; reading a property is none.</summary>
    public static List<string> Calls { get; } = [];

    /// <summary>What a member gives back, by "Interface.Member".</summary>
    public static Dictionary<string, Func<object?>> Answers { get; } = [];

    /// <summary>What is done when a member is called, before it answers.</summary>
    public static Dictionary<string, Action> Actions { get; } = [];

    /// <summary>Who wants to see what a member is called with.</summary>
    public static Dictionary<string, Action<object?[]>> Heard { get; } = [];

    static readonly Dictionary<string, object> children = [];

    string name = "";

    public static T Of<T>() => (T)Of(typeof(T));

    public static object Of(Type type)
    {
        object proxy = Create(type, typeof(Recorder));
        ((Recorder)proxy).name = type.Name;
        return proxy;
    }

    /// <summary>The calls since the last look.</summary>
    public static string Take()
    {
        string calls = string.Join(' ', Calls);
        Calls.Clear();
        return calls;
    }

    protected override object? Invoke(MethodInfo? method, object?[]? args)
    {
        bool reads = method!.Name.StartsWith("get_", StringComparison.Ordinal);
        string member = $"{name}.{(reads ? method.Name[4..] : method.Name)}";
        if (!reads)
            Calls.Add(member);
        if (Actions.TryGetValue(member, out var action))
            action();
        if (Heard.TryGetValue(member, out var heard))
            heard(args!);
        if (Answers.TryGetValue(member, out var answer))
            return answer();
        var type = method.ReturnType;
        if (type.IsInterface && type.Assembly == typeof(GameApp).Assembly)
            return children.TryGetValue(member, out object? child) ? child : children[member] = Of(type);
        return type.IsValueType && type != typeof(void) ? Activator.CreateInstance(type) : null;
    }
}
