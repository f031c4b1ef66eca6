using System.Globalization;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>Friends, those who want to be, and those whom the player doesn't want to hear. The lobby's friend service keeps them.</summary>
[ForScripts]
public sealed partial class FriendsManager : ILogout
{
    /// <summary>All of them. Each has its own record of somebody.</summary>
    readonly List<FriendInfo>[] lists;

    /// <summary>The game's word at the friend service.</summary>
    public string token { get; set; } = "homesteaders";

    bool listens;

    FriendsManager() => lists =
        [FriendsList, GlobalFriendsList, BlackList, ApplyFriendsList, RecentContactsList, RecentTeamList, FaceBookList];

    /// <summary>Those of the player's own area, and somebody who can be asked about the game. Who is there comes first.</summary>
    public List<FriendInfo> FriendsList { get; } = [];

    /// <summary>Those of other areas. One can talk with them, but not meet.</summary>
    public List<FriendInfo> GlobalFriendsList { get; } = [];

    /// <summary>Who has an account of the same platform, and plays too.</summary>
    public List<FriendInfo> FaceBookList { get; } = [];

    /// <summary>Who was blocked last comes first.</summary>
    public List<FriendInfo> BlackList { get; } = [];

    /// <summary>They want to be friends, and have no answer yet. Who has asked last comes first.</summary>
    public List<FriendInfo> ApplyFriendsList { get; } = [];

    /// <summary>How many the service keeps of each.</summary>
    public int MaxFriendsNum { get; private set; } = 45;

    /// <inheritdoc cref="MaxFriendsNum"/>
    public int MaxBlackListNum { get; private set; } = 60;

    /// <inheritdoc cref="MaxFriendsNum"/>
    public int MaxApplyFriendsListNum { get; private set; } = 30;

    /// <summary>The role as which the player is known to the service.</summary>
    public string CurrentUserID { get; private set; } = "";

    /// <summary>The player's own area.</summary>
    public uint AreaId => GetAreaIdByUserId(CurrentUserID);

    /// <summary>Wherever they play.</summary>
    public int FriendsNum => FriendsList.Count(friend => !friend.BNpc) + GlobalFriendsList.Count;

    public static FriendsManager GetInstance() => Singletons.Get<FriendsManager>();

    public static bool IsOnline(NotifyType status) => status is not (NotifyType.FriendNone or NotifyType.FriendChangeScene1);

    /// <summary>Who is there comes first.</summary>
    public static int SortFriendListWithOnlineAndTime(FriendInfo a, FriendInfo b)
    {
        int order = b.BNpc.CompareTo(a.BNpc);
        if (order == 0)
            order = b.Status.CompareTo(a.Status);
        return order != 0 ? order : SortFriendListWithTime(a, b);
    }

    /// <summary>The latest comes first.</summary>
    public static int SortFriendListWithTime(FriendInfo a, FriendInfo b)
    {
        int order = b.Time.CompareTo(a.Time);
        return order != 0 ? order : string.CompareOrdinal(a.RoleID, b.RoleID);
    }

    /// <returns>0 when that is no role's id.</returns>
    public static uint GetAreaIdByUserId(string roleId)
    {
        const int BitsBelow = 28;
        return long.TryParse(roleId, CultureInfo.InvariantCulture, out long role) ? (uint)((ulong)role >> BitsBelow) : 0;
    }

    /// <summary>Somebody of the game's own has no such id.</summary>
    internal static bool IsRole(string id) => long.TryParse(id, CultureInfo.InvariantCulture, out _);

    public bool IsMyFriend(string roleId) => FindFriend(roleId) != null;

    public bool IsBlocked(string roleId) => Find(BlackList, roleId) != null;

    /// <returns>None when the player has never had to do with him.</returns>
    public FriendInfo? FindPersonInfo(string roleId) => FindFriend(roleId) ?? Find(RecentContactsList, roleId)
        ?? Find(RecentTeamList, roleId) ?? Find(BlackList, roleId) ?? Find(ApplyFriendsList, roleId);

    /// <summary>Scripts have made the connection anew: everything is asked for again.</summary>
    public void LoginReconnect() => SendLogin();

    /// <summary>The service is told that the player goes, until <see cref="LoginReconnect"/>.</summary>
    public void LogoutReconnect()
    {
        if (CurrentUserID.Length == 0)
            return;
        Send(new Client_LogoutFriendReq { Appid = ChatManager.appid, Uid = CurrentUserID });
        foreach (var list in lists)
            list.Clear();
        isRecentLoaded = false;
    }

    /// <summary>The player stands in a room.</summary>
    public void Login(long roleId)
    {
        string id = roleId.ToString(CultureInfo.InvariantCulture);
        if (id == CurrentUserID)
        {
            foreach (var (role, what) in untold.ToArray())
                TellGame(what, role);
            return;
        }
        if (!listens)
        {
            listens = true;
            GameEvents.GameServerReconnectSuccessMsg.Add(SendLogin);
            XTimerManager.Instance.AddTimer(this, OnUpdateFriendsList, 1, 0);
        }
        OnLogoutClean();
        CurrentUserID = id;
        SendLogin();
    }

    public void OnLogoutClean()
    {
        if (CurrentUserID.Length > 0)
            Send(new Client_LogoutFriendReq { Appid = ChatManager.appid, Uid = CurrentUserID });
        (CurrentUserID, isRecentLoaded) = ("", false);
        untold.Clear();
        foreach (var list in lists)
            list.Clear();
    }

    FriendInfo? FindFriend(string roleId) => Find(FriendsList, roleId) ?? Find(GlobalFriendsList, roleId);

    static FriendInfo? Find(List<FriendInfo> list, string roleId) => list.Find(person => person.RoleID == roleId);

    static void Send<T>(T request) where T : IMessage<T> => GNetUtil.SendNetMessage(request, GLobbyTcpConnect.Name);

    /// <summary>The lists come anew, as much may have changed meanwhile.</summary>
    void SendLogin()
    {
        if (CurrentUserID.Length == 0)
            return;
        FriendsList.Clear();
        GlobalFriendsList.Clear();
        BlackList.Clear();
        ApplyFriendsList.Clear();
        Send(new Client_LoginFriendReq { Appid = ChatManager.appid, Uid = CurrentUserID, Token = token });
    }

    /// <summary>Once a second.</summary>
    void OnUpdateFriendsList()
    {
        bool isNews = false;
        foreach (var friend in FriendsList)
            isNews |= friend.CountDown();
        foreach (var friend in GlobalFriendsList)
            isNews |= friend.CountDown();
        if (isNews)
            GameEvents.LevelMsg_OnRefreshFriendsList.Raise();
    }

    void Refresh()
    {
        FriendsList.Sort(SortFriendListWithOnlineAndTime);
        GlobalFriendsList.Sort(SortFriendListWithOnlineAndTime);
        BlackList.Sort(SortFriendListWithTime);
        ApplyFriendsList.Sort(SortFriendListWithTime);
        GameEvents.LevelMsg_OnRefreshFriendsList.Raise();
    }
}
