namespace PallixResource;

/// <summary>An entry of a blacklist: clicks on units with this prefab never start this action.</summary>
[ForScripts]
public sealed class ClickBlackElement
{
    public string? Prefab;
    public int ForbidAction;
}
