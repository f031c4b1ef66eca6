using System.Reflection;

namespace Game;

/// <summary>A delayed or repeated call.</summary>
public class TimerInfo : IReset
{
    public float Interval = 1;
    public object? ClassObject;
    public MethodInfo? Function;
    public string? StrFunctionName;

    /// <summary>The number of calls. Unlimited if less than 1.</summary>
    public long MaxTickCount = -1;
    public object[]? Param;
    public Action? CurrentAction;
    public long NowTickCount;

    /// <summary>Despite its name, the time of the first call, in seconds since the program's start.</summary>
    public float LastTickTime;

    public virtual void Reset()
    {
        ReInit(
            interval: 1, target: null, functionName: null, function: null, maxTickCount: -1, param: null, action: null);
    }

    public void ReInit(
        float interval, object? target, string? functionName, MethodInfo? function, long maxTickCount, object[]? param,
        Action? action)
    {
        (Interval, ClassObject, StrFunctionName, Function) = (interval, target, functionName, function);
        (MaxTickCount, Param, CurrentAction) = (maxTickCount, param, action);
        (NowTickCount, LastTickTime) = (0, 0);
    }
}
