/*
 * Declares how texts, links and images, the latter given by path, are shared to a named channel.
 * The empty implementation ignores each request; BasePlatform uses it by default.
 */
namespace Game;

/// <summary>Lets players share texts, links and images.</summary>
[ForScripts]
public interface IFriendModule : IPlatformModule
{
    void ShareText(string text, string channel);

    void ShareLink(string link, string channel);

    void ShareImg(string path, string channel);
}

public sealed class EmptyFriendModule : EmptyModule<EmptyFriendModule>, IFriendModule
{
    public void ShareText(string text, string channel) { }

    public void ShareLink(string link, string channel) { }

    public void ShareImg(string path, string channel) { }
}
