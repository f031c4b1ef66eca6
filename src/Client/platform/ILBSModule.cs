namespace Game;

/// <summary>Location-based service: determines the player's country.</summary>
[ForScripts]
public interface ILBSModule : IPlatformModule
{
    /// <summary>Requests the country of the player's IP address. The result is saved in <see cref="PlatformManager.Country"/>.</summary>
    void GetIPInfo();
}

public sealed class EmptyLBSModule : EmptyModule<EmptyLBSModule>, ILBSModule
{
    public void GetIPInfo() { }
}
