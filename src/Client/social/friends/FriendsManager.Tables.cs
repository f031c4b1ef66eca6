using System.Globalization;

namespace Game;

// What the designers say of friends: how many one can have at which level, and who is everybody's.
public sealed partial class FriendsManager
{
    // Rows of the table of friends.
    const int Steps = 1;
    const int MostBlocked = 2;
    const int MostApplications = 3;
    const int TimeOfApplications = 4;
    const int TimeOfBlocks = 5;

    // Rows of the table of settings.
    const int NpcName = 73;
    const int NpcIcon = 74;
    const int NpcHeadFrame = 75;

    /// <summary>How many friends one can have from a level on, in the order of levels.</summary>
    readonly List<(int Level, int MaxLength)> levelWithMaxLengthList = [];

    uint watched;

    /// <summary>How long an application and a refusal count, as scripts see it.</summary>
    public int MaxApplicationExpireTime { get; private set; } = 60;

    /// <inheritdoc cref="MaxApplicationExpireTime"/>
    public int MaxApplicationBlockTime { get; private set; } = 60;

    /// <summary>Lines that are missing change nothing.</summary>
    public void ReadFriendsExcelData()
    {
        levelWithMaxLengthList.Clear();
        foreach (string step in (Read(Steps) ?? "").Split(';'))
        {
            if (step.Split(',') is [var level, var most, ..])
                levelWithMaxLengthList.Add((Number(level), Number(most)));
        }
        MaxBlackListNum = Read(MostBlocked) is { } blocked ? Number(blocked) : MaxBlackListNum;
        MaxApplyFriendsListNum = Read(MostApplications) is { } applications ? Number(applications) : MaxApplyFriendsListNum;
        MaxApplicationExpireTime = Read(TimeOfApplications) is { } time ? Number(time) : MaxApplicationExpireTime;
        MaxApplicationBlockTime = Read(TimeOfBlocks) is { } rest ? Number(rest) : MaxApplicationBlockTime;

        static string? Read(int row) => DBManager.Getinstance().GetResfriend(row)?.Value;
    }

    /// <summary>The player's level counts from now on.</summary>
    /// <param name="objId">His number in the room.</param>
    public void Init(uint objId)
    {
        GameApp.Instance.RemoveOnePropChangeEvent(ValueType.PropLevel, OnLevelChange, watched);
        watched = objId;
        GameApp.Instance.AddOnePropChangeEventWithData(ValueType.PropLevel, OnLevelChange, watched);
    }

    public void SetMaxFriendsListNum(int level)
    {
        if (levelWithMaxLengthList.Count == 0)
            return;
        int next = levelWithMaxLengthList.FindIndex(1, step => step.Level > level);
        MaxFriendsNum = levelWithMaxLengthList[next < 0 ? ^1 : next - 1].MaxLength;
    }

    static int Number(string text) => int.TryParse(text, CultureInfo.InvariantCulture, out int number) ? number : 0;

    void OnLevelChange(GEvent e)
    {
        int level = (e.Data as PropData)?[ValueType.PropLevel] ?? 0;
        SetMaxFriendsListNum(level);
        GameEvents.LevelMsg_OnUpdateFriendsListMaxLength.Raise(level);
    }

    /// <summary>Somebody who is always there, and can be asked about the game.</summary>
    void AddNpcFriend()
    {
        // Each login is answered, also one that another has replaced meanwhile.
        if (FriendsList.Exists(friend => friend.BNpc))
            return;
        var settings = DBManager.Getinstance().GetResgamesettingList();
        FriendsList.Insert(0, new FriendInfo
        {
            RoleID = "Npc", BNpc = true, Name = settings.Find(NpcName)?.Value ?? "", IconMd5 = settings.Find(NpcIcon)?.Value ?? "",
            HeadFrame = Number(settings.Find(NpcHeadFrame)?.Value ?? ""),
        });
    }
}
