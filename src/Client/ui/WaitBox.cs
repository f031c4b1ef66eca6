using Engine.Ui;

namespace Game;

/// <summary>The box to wait in front of, as the windows' toolkit shows it.</summary>
[ForScripts]
sealed class WaitBox : Singleton<WaitBox>, IWaitBox
{
    public void Open() => GRoot.Instance.ShowModalWait();

    public void SetTitle(string title) => GRoot.Instance.SetModalWaitTitle(title);

    public void Close() => GRoot.Instance.CloseModalWait();
}
