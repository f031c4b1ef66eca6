using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>Helps to try out how faults are reported.</summary>
public sealed class BugReporterManager
{
    public static BugReporterManager Instance => Singletons.Get<BugReporterManager>();

    /// <summary>Shows the log on the object "Reporter", if the scene has one.</summary>
    public void ShowLogViewer() => World.Find("Reporter")?.GetOrAdd<LogView>();

    /// <summary>Ends the process as a fault of the machine would: nothing is saved.</summary>
    public void TestNativeCrash() => Environment.FailFast("A crash to test with");

    public void OnGulpenUpdated() => Log.Info("GameMessage: Gulpen Update Finished!!!");
}
