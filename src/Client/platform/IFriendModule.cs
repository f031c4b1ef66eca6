namespace Game;

/// <summary>Lets players show others something of the game.</summary>
[ForScripts]
public interface IFriendModule : IPlatformModule
{
    void ShareText(string text, string channel);

    void ShareLink(string link, string channel);

    void ShareImg(string path, string channel);
}

/// <summary>Nothing is shared.</summary>
public sealed class EmptyFriendModule : EmptyModule<EmptyFriendModule>, IFriendModule
{
    public void ShareText(string text, string channel) { }

    public void ShareLink(string link, string channel) { }

    public void ShareImg(string path, string channel) { }
}
