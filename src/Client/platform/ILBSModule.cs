namespace Game;

/// <summary>Finds out in which country the player is.</summary>
[ForScripts]
public interface ILBSModule : IPlatformModule
{
    void GetIPInfo();
}

/// <summary>The player can be anywhere.</summary>
public sealed class EmptyLBSModule : EmptyModule<EmptyLBSModule>, ILBSModule
{
    public void GetIPInfo() { }
}
