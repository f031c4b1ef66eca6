using Engine.Ui;

namespace Game;

/// <summary>Shows the UI framework's modal wait box.</summary>
[ForScripts]
sealed class WaitBox : Singleton<WaitBox>, IWaitBox
{
    public void Open() => GRoot.Instance.ShowModalWait();

    public void SetTitle(string title) => GRoot.Instance.SetModalWaitTitle(title);

    public void Close() => GRoot.Instance.CloseModalWait();
}
