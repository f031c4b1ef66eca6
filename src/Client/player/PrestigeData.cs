namespace Game;

/// <summary>How the player stands with each group: value and level by the group's id.</summary>
[ForScripts]
public sealed class PrestigeData
{
    public Dictionary<int, int> prestige { get; } = [];

    public Dictionary<int, int> prestigeLevelDic { get; } = [];
}
