namespace PallixResource;

/// <summary>An action that a click on units with this prefab never starts.</summary>
[ForScripts]
public sealed class ClickBlackElement
{
    public string? Prefab;
    public int ForbidAction;
}
