namespace Game;

/// <summary>
/// Calls functions after a delay or again and again, by real time. Functions may be given by name: any method of a target.
/// </summary>
public interface ITimer
{
    void CancelInvoke(object target);

    void CancelInvoke(Action action);

    /// <param name="functionName">None cancels all named calls of the target.</param>
    void CancelInvoke(object target, string? functionName);

    void EnlargePool();

    TimerInfo? FindInvoke(object target, string? functionName);

    void Invoke(Action? action, float delay);

    void Invoke(object? target, string functionName, float delay);

    void Invoke(object? target, string functionName, float delay, object[]? param);

    /// <param name="dueTime">In seconds since the program's start.</param>
    void InvokeApplicationPause(object? target, string functionName, float dueTime, object[]? param);

    /// <param name="duration">How long to go on; less than one interval is for ever.</param>
    void InvokeRepeating(Action? action, float duration, float interval);

    void InvokeRepeating(object? target, string functionName, float duration, float interval);

    void InvokeRepeating(Action? action, float duration, float interval, float delay);

    void InvokeRepeating(object? target, string functionName, float duration, float interval, object[]? param);

    void InvokeRepeating(
        object? target, string functionName, float duration, float interval, object[]? param, float delay);

    void OnUpdate();
}
