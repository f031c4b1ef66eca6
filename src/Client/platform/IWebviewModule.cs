namespace Game;

/// <summary>The platform's pages within the game.</summary>
public interface IWebviewModule : IPlatformModule
{
    /// <summary>Tells the players' community who is playing.</summary>
    void CommunitySetUserData(Dictionary<string, string> userData);
}

/// <summary>There are no pages.</summary>
public sealed class EmptyWebviewModule : EmptyModule<EmptyWebviewModule>, IWebviewModule
{
    public void CommunitySetUserData(Dictionary<string, string> userData) { }
}
