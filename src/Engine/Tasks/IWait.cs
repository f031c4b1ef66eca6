namespace Engine;

/// <summary>A condition for which a coroutine can wait by yielding it, for example a request or another coroutine.</summary>
public interface IWait
{
    bool Done { get; }
}

/// <summary>Waits in game time.</summary>
public sealed class WaitSeconds(float seconds) : IWait
{
    readonly double end = Clock.GameTime + seconds;

    public bool Done => Clock.GameTime >= end;
}

public sealed class WaitUntil(Func<bool> condition) : IWait
{
    public bool Done => condition();
}
