namespace Game;

/// <summary>Determines the player's country.</summary>
[ForScripts]
public interface ILBSModule : IPlatformModule
{
    void GetIPInfo();
}

public sealed class EmptyLBSModule : EmptyModule<EmptyLBSModule>, ILBSModule
{
    public void GetIPInfo() { }
}
