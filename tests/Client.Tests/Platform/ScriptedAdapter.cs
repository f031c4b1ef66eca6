using System.Reflection;

namespace Game.Tests;

/// <summary>A library of the platform that writes down what it is asked, and answers what a test wants it to.</summary>
public class ScriptedAdapter : DispatchProxy
{
    Func<int, string, string> callback = null!;

    public List<string> Asked { get; } = [];

    /// <summary>Operations that fail.</summary>
    public HashSet<string> Broken { get; } = [];

    /// <summary>Makes it the platform of a game that is started later, with everything that it writes to the log.</summary>
    public static ScriptedAdapter Open()
    {
        var made = Create<IOzriAdapter, ScriptedAdapter>();
        OZRIAPI.IsDebug = true;
        PlatformManager.Platform = () =>
            new OzriPlatform("25510", made, new Qdir(new LocalCore(new LocalPlatform(), static () => "")));
        return (ScriptedAdapter)(object)made;
    }

    /// <summary>On a thread of its own, as libraries do.</summary>
    public string Say(OZRIMethodID id, string json) => Task.Run(() => callback((int)id, json)).Result;

    protected override object? Invoke(MethodInfo? targetMethod, object?[]? args)
    {
        if (args is [Func<int, string, string> given])
            callback = given;
        Asked.Add($"{targetMethod!.Name}({string.Join(", ", args ?? [])})");
        if (Broken.Contains(targetMethod.Name))
            throw new InvalidOperationException("broken");
        return targetMethod.ReturnType == typeof(bool) ? true : targetMethod.ReturnType == typeof(int) ? 0 : null;
    }
}
