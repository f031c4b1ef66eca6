namespace Game;

/// <summary>An entry of the platform's directory: where a login service is, and for which version of the game.</summary>
[ForScripts]
public struct PlatformQuarvData
{
    public string? name;
    public string? url;
    public string? customData;
}
