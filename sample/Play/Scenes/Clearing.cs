using Engine.Ui;

namespace Play.Scenes;

/// <summary>The clearing behind the login window, with nobody there. The intro is made of a picture of it.</summary>
public sealed class Clearing : WindowScene
{
    protected override IReadOnlyList<string> Packages => ["Login"];

    protected override void OpenWindows() => GRoot.Instance.AddChild(UIPackage.CreateObject("Login", "Clearing")!);
}
