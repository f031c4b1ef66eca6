using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>Helpers for testing bug reports.</summary>
public sealed class BugReporterManager
{
    public static BugReporterManager Instance => Singletons.Get<BugReporterManager>();

    /// <summary>Shows the log on the scene object "Reporter", if there is one.</summary>
    public void ShowLogViewer() => World.Find("Reporter")?.GetOrAdd<LogView>();

    /// <summary>Ends the process without saving, like a native crash.</summary>
    public void TestNativeCrash() => Environment.FailFast("A crash to test with");

    /// <summary>Logs that <see cref="GulpenComponent"/> has updated its files.</summary>
    public void OnGulpenUpdated() => Log.Info("GameMessage: Gulpen Update Finished!!!");
}
