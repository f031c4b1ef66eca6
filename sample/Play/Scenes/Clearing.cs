using Engine.Ui;

namespace Play.Scenes;

/// <summary>The clearing behind the login window, without people. The intro uses a screenshot of it.</summary>
public sealed class Clearing : WindowScene
{
    protected override IReadOnlyList<string> Packages => ["Login"];

    protected override void OpenWindows() => GRoot.Instance.AddChild(UIPackage.CreateObject("Login", "Clearing")!);
}
