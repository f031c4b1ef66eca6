using System.Reflection;
using Play;

namespace Game.Tests;

/// <summary>A library of the platform that records its calls, and sends the results that a test needs.</summary>
public class ScriptedAdapter : DispatchProxy
{
    Func<int, string, string> callback = null!;

    public List<string> Calls { get; } = [];

    /// <summary>The names of operations that fail.</summary>
    public HashSet<string> FailingOperations { get; } = [];

    /// <summary>Creates an adapter, and makes the next game use it and log all calls.</summary>
    public static ScriptedAdapter Install()
    {
        var adapter = Create<IOzriAdapter, ScriptedAdapter>();
        OZRIAPI.IsDebug = true;
        PlatformManager.Platform = () =>
            new OzriPlatform("25510", adapter, new Qdir(new LocalCore(new LocalPlatform(), static () => "")));
        return (ScriptedAdapter)(object)adapter;
    }

    /// <summary>Sends a result on another thread, like a real library.</summary>
    public string SendResult(OZRIMethodID id, string json) => Task.Run(() => callback((int)id, json)).Result;

    protected override object? Invoke(MethodInfo? targetMethod, object?[]? args)
    {
        if (args is [Func<int, string, string> newCallback])
            callback = newCallback;
        Calls.Add($"{targetMethod!.Name}({string.Join(", ", args ?? [])})");
        if (FailingOperations.Contains(targetMethod.Name))
            throw new InvalidOperationException("broken");
        return targetMethod.ReturnType == typeof(bool) ? true : targetMethod.ReturnType == typeof(int) ? 0 : null;
    }
}
