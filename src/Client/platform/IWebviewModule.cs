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

    void ShowCommunity();

    void CloseCommunity();
}

/// <summary>There are no pages.</summary>
public sealed class EmptyWebviewModule : EmptyModule<EmptyWebviewModule>, IWebviewModule
{
    public void OpenWebView(string url) { }

    public void LaunchCustomUI() { }

    public void CommunitySetUserData(Dictionary<string, string> userData) { }

    public void ShowCommunity() { }

    public void CloseCommunity() { }
}
