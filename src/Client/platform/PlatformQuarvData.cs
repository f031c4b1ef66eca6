namespace Game;

/// <summary>An entry of the platform's directory: the address of a login service, and the game version that uses it.</summary>
[ForScripts]
public struct PlatformQuarvData
{
    public string? name;
    public string? url;
    public string? customData;
}
