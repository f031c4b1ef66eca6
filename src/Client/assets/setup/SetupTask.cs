using Engine;

namespace Game;

/// <summary>Base of the set-up tasks, which tell how far they are.</summary>
public abstract class SetupTask : PooledTask
{
    /// <summary>Always the task's own name.</summary>
    public override string IdentifiedKey
    {
        get => GetType().Name;
        set { }
    }

    /// <summary>Gets the progress in per cent.</summary>
    public Action<int>? Callback { get; set; }

    public override void FinishTask<TARGET>(TARGET? obj) where TARGET : class { }

    public override void Reset() => Callback = null;

    protected void LogFailure(string? error, string path) => Log.Error($"{IdentifiedKey} error :{error} Path:{path}");
}
