namespace Game;

/// <summary>How the player stands with each group: value and level by the group's id.</summary>
[ForScripts]
public sealed class PrestigeData
{
    public Dictionary<int, int> prestige { get; } = [];

    public Dictionary<int, int> prestigeLevelDic { get; } = [];

    long role;

    /// <summary>Another role begins as a stranger.</summary>
    internal void BelongTo(long roleId)
    {
        if (role == roleId)
            return;
        role = roleId;
        prestige.Clear();
        prestigeLevelDic.Clear();
    }
}
