using System.Globalization;

namespace Game;

// Limits from the tables, and the NPC who is in every friends list.
public sealed partial class FriendsManager
{
    // Rows of Resfriend.
    const int LimitsByLevel = 1;
    const int BlockLimit = 2;
    const int ApplicationLimit = 3;
    const int ApplicationTime = 4;
    const int RefusalTime = 5;

    // Rows of Resgamesetting.
    const int NpcName = 73;
    const int NpcIcon = 74;
    const int NpcHeadFrame = 75;

    /// <summary>The maximum number of friends from a level on, ordered by level.</summary>
    readonly List<(int Level, int MaxLength)> levelWithMaxLengthList = [];

    uint watchedUnit;

    /// <summary>For scripts: how long a friend request is valid.</summary>
    public int MaxApplicationExpireTime { get; private set; } = 60;

    /// <summary>For scripts: how long a declined player can't send another friend request.</summary>
    public int MaxApplicationBlockTime { get; private set; } = 60;

    /// <summary>Reads the limits. Missing rows change nothing.</summary>
    public void ReadFriendsExcelData()
    {
        levelWithMaxLengthList.Clear();
        foreach (string entry in (Read(LimitsByLevel) ?? "").Split(';'))
        {
            if (entry.Split(',') is [var level, var maximum, ..])
                levelWithMaxLengthList.Add((Number(level), Number(maximum)));
        }
        MaxBlackListNum = Read(BlockLimit) is { } blocked ? Number(blocked) : MaxBlackListNum;
        MaxApplyFriendsListNum = Read(ApplicationLimit) is { } applications ? Number(applications) : MaxApplyFriendsListNum;
        MaxApplicationExpireTime = Read(ApplicationTime) is { } time ? Number(time) : MaxApplicationExpireTime;
        MaxApplicationBlockTime = Read(RefusalTime) is { } refusal ? Number(refusal) : MaxApplicationBlockTime;

        static string? Read(int row) => DBManager.Getinstance().GetResfriend(row)?.Value;
    }

    /// <summary>Adjusts the maximum number of friends to the player's level from now on.</summary>
    /// <param name="objId">The player's id in the room.</param>
    public void Init(uint objId)
    {
        GameApp.Instance.RemoveOnePropChangeEvent(ValueType.PropLevel, OnLevelChange, watchedUnit);
        watchedUnit = objId;
        GameApp.Instance.AddOnePropChangeEventWithData(ValueType.PropLevel, OnLevelChange, watchedUnit);
    }

    public void SetMaxFriendsListNum(int level)
    {
        if (levelWithMaxLengthList.Count == 0)
            return;
        int next = levelWithMaxLengthList.FindIndex(1, entry => entry.Level > level);
        MaxFriendsNum = levelWithMaxLengthList[next < 0 ? ^1 : next - 1].MaxLength;
    }

    static int Number(string text) => int.TryParse(text, CultureInfo.InvariantCulture, out int number) ? number : 0;

    void OnLevelChange(GEvent e)
    {
        int level = (e.Data as PropData)?[ValueType.PropLevel] ?? 0;
        SetMaxFriendsListNum(level);
        GameEvents.LevelMsg_OnUpdateFriendsListMaxLength.Raise(level);
    }

    /// <summary>Adds the NPC who answers questions about the game.</summary>
    void AddNpcFriend()
    {
        // The NPC may already be there: if the player logs in again before the first response, both logins are answered.
        if (FriendsList.Exists(friend => friend.BNpc))
            return;
        var settings = DBManager.Getinstance().GetResgamesettingList();
        var npc = new FriendInfo
        {
            RoleID = "Npc", BNpc = true, Name = settings.Find(NpcName)?.Value ?? "", IconMd5 = settings.Find(NpcIcon)?.Value ?? "",
            HeadFrame = Number(settings.Find(NpcHeadFrame)?.Value ?? ""),
        };
        FriendsList.Insert(0, npc);
        RecentContactsList.RemoveAll(static contact => contact.BNpc);
        RecentContactsList.Insert(0, npc);
    }
}
