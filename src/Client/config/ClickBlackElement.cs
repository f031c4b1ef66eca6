namespace PallixResource;

/// <summary>An action that a tap on units of some name never chooses.</summary>
[ForScripts]
public sealed class ClickBlackElement
{
    public string? Prefab;
    public int ForbidAction;
}
