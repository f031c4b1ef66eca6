namespace Game;

/// <summary>
/// Calls functions after a delay or repeatedly, in real time. Functions can be given by name, as methods of a target.
/// </summary>
public interface ITimer
{
    void CancelInvoke(object target);

    void CancelInvoke(Action action);

    /// <param name="functionName">If null, all calls of the target's methods are cancelled.</param>
    void CancelInvoke(object target, string? functionName);

    void EnlargePool();

    TimerInfo? FindInvoke(object target, string? functionName);

    void Invoke(Action? action, float delay);

    void Invoke(object? target, string functionName, float delay);

    void Invoke(object? target, string functionName, float delay, object[]? param);

    /// <param name="dueTime">The time of the call, in seconds since the program's start.</param>
    void InvokeApplicationPause(object? target, string functionName, float dueTime, object[]? param);

    /// <param name="duration">Unlimited if it is less than one interval.</param>
    void InvokeRepeating(Action? action, float duration, float interval);

    void InvokeRepeating(object? target, string functionName, float duration, float interval);

    void InvokeRepeating(Action? action, float duration, float interval, float delay);

    void InvokeRepeating(object? target, string functionName, float duration, float interval, object[]? param);

    void InvokeRepeating(
        object? target, string functionName, float duration, float interval, object[]? param, float delay);

    void OnUpdate();
}
