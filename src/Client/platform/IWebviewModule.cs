namespace Game;

/// <summary>The platform's web pages, such as customer service and the players' community.</summary>
[ForScripts]
public interface IWebviewModule : IPlatformModule
{
    void OpenWebView(string url);

    /// <summary>Opens the customer service.</summary>
    void LaunchCustomUI();

    /// <summary>Sets the player's data for the players' community.</summary>
    void CommunitySetUserData(Dictionary<string, string> userData);

    /// <summary>Whether the community panel is open. It covers the game's windows, so they must not react to keys.</summary>
    bool CommunityIsOpen { get; }

    void ShowCommunity();

    void CloseCommunity();
}

public sealed class EmptyWebviewModule : EmptyModule<EmptyWebviewModule>, IWebviewModule
{
    public bool CommunityIsOpen => false;

    public void OpenWebView(string url) { }

    public void LaunchCustomUI() { }

    public void CommunitySetUserData(Dictionary<string, string> userData) { }

    public void ShowCommunity() { }

    public void CloseCommunity() { }
}
