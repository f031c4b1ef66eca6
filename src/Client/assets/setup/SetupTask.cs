using Engine;

namespace Game;

/// <summary>The base of setup tasks, which report their progress.</summary>
public abstract class SetupTask : PooledTask
{
    /// <summary>Always the name of the class.</summary>
    public override string IdentifiedKey
    {
        get => GetType().Name;
        set { }
    }

    /// <summary>Called with the progress in percent.</summary>
    public Action<int>? Callback { get; set; }

    public override void FinishTask<TARGET>(TARGET? obj) where TARGET : class { }

    public override void Reset() => Callback = null;

    protected void LogFailure(string? error, string path) => Log.Error($"{IdentifiedKey} error :{error} Path:{path}");
}
