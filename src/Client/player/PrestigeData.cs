namespace Game;

/// <summary>The player's reputation with each group: value and level by the group's id.</summary>
[ForScripts]
public sealed class PrestigeData
{
    public Dictionary<int, int> prestige { get; } = [];

    public Dictionary<int, int> prestigeLevelDic { get; } = [];
}
