namespace Engine;

/// <summary>Something a stepwise task can wait for by yielding it: a load, a request, another task.</summary>
public interface IWait
{
    bool Done { get; }
}

/// <summary>Waits for seconds of game time.</summary>
public sealed class WaitSeconds(float seconds) : IWait
{
    readonly double end = Clock.GameTime + seconds;

    public bool Done => Clock.GameTime >= end;
}

/// <summary>Waits until something is so.</summary>
public sealed class WaitUntil(Func<bool> condition) : IWait
{
    public bool Done => condition();
}
