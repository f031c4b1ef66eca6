namespace Game;

/// <summary>The platform's pages within the game.</summary>
[ForScripts]
public interface IWebviewModule : IPlatformModule
{
    void OpenWebView(string url);

    /// <summary>Where players can ask for help.</summary>
    void LaunchCustomUI();

    /// <summary>Tells the players' community who is playing.</summary>
    void CommunitySetUserData(Dictionary<string, string> userData);

    /// <summary>It lies over the game's windows, so keys aren't for them.</summary>
    bool CommunityIsOpen { get; }

    void ShowCommunity();

    void CloseCommunity();
}

/// <summary>There are no pages.</summary>
public sealed class EmptyWebviewModule : EmptyModule<EmptyWebviewModule>, IWebviewModule
{
    public bool CommunityIsOpen => false;

    public void OpenWebView(string url) { }

    public void LaunchCustomUI() { }

    public void CommunitySetUserData(Dictionary<string, string> userData) { }

    public void ShowCommunity() { }

    public void CloseCommunity() { }
}
