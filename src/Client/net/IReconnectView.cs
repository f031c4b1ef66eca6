namespace Game;

/// <summary>What the player sees and hears while the client reconnects.</summary>
public interface IReconnectView
{
    /// <summary>A box that keeps the player from doing anything else.</summary>
    void OpenWaitBox();

    void TitleWaitBox(string title);

    void CloseWaitBox();

    /// <summary>A text in the player's language.</summary>
    string GetText(int key);

    void PlaySfx(string name);

    /// <summary>Fades it out.</summary>
    void StopSfx(string name);
}

/// <summary>Nobody is looking.</summary>
public sealed class NoReconnectView : IReconnectView
{
    public void OpenWaitBox() { }

    public void TitleWaitBox(string title) { }

    public void CloseWaitBox() { }

    public string GetText(int key) => key.ToString();

    public void PlaySfx(string name) { }

    public void StopSfx(string name) { }
}
