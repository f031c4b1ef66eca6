namespace PallixResource;

/// <summary>An action that clicks on certain units never choose.</summary>
[ForScripts]
public sealed class ClickBlackElement
{
    public string? Prefab;
    public int ForbidAction;
}
