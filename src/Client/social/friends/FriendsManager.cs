using System.Globalization;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>Friends, friend requests and blocked players. The lobby's friend service saves them.</summary>
[ForScripts]
public sealed partial class FriendsManager : ILogout
{
    /// <summary>All lists. The same player can have a record in several of them.</summary>
    readonly List<FriendInfo>[] lists;

    /// <summary>The game's token for the friend service.</summary>
    public string token { get; set; } = "homesteaders";

    bool isListening;

    /// <summary>Whether the service was told that the player is offline.</summary>
    bool isLoggedOut;

    /// <summary>The game's id at the friend service.</summary>
    public static string appid { get; set; } = "zelkora";

    FriendsManager() => lists =
        [FriendsList, GlobalFriendsList, BlackList, ApplyFriendsList, RecentContactsList, RecentTeamList, FaceBookList];

    /// <summary>
    /// Friends of the player's own area, and an NPC who answers questions. Those who are online come first, and among them the latest
    /// chat partners.
    /// </summary>
    public List<FriendInfo> FriendsList { get; } = [];

    /// <summary>Friends of other areas. They can chat with the player, but not meet.</summary>
    public List<FriendInfo> GlobalFriendsList { get; } = [];

    /// <summary>The player's friends on the social network that the account is linked with.</summary>
    public List<FriendInfo> FaceBookList { get; } = [];

    /// <summary>Blocked players. The latest comes first.</summary>
    public List<FriendInfo> BlackList { get; } = [];

    /// <summary>Open friend requests. The latest comes first.</summary>
    public List<FriendInfo> ApplyFriendsList { get; } = [];

    /// <summary>The maximum number of friends.</summary>
    public int MaxFriendsNum { get; private set; } = 45;

    /// <summary>The maximum number of blocked players.</summary>
    public int MaxBlackListNum { get; private set; } = 60;

    /// <summary>The maximum number of open friend requests.</summary>
    public int MaxApplyFriendsListNum { get; private set; } = 30;

    /// <summary>The id of the player's character; empty before the login.</summary>
    public string CurrentUserID { get; private set; } = "";

    public uint AreaId => GetAreaIdByUserId(CurrentUserID);

    /// <summary>Friends in all areas.</summary>
    public int FriendsNum => FriendsList.Count(friend => !friend.BNpc) + GlobalFriendsList.Count;

    public static FriendsManager GetInstance() => Singletons.Get<FriendsManager>();

    public static bool IsOnline(NotifyType status) => status is not (FriendPlace.Unknown or FriendPlace.Offline);

    /// <summary>The NPC comes first, then those who are online.</summary>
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

    /// <returns>0 if it isn't a character's id.</returns>
    public static uint GetAreaIdByUserId(string roleId)
    {
        const int AreaShift = 28;
        return long.TryParse(roleId, CultureInfo.InvariantCulture, out long role) ? (uint)((ulong)role >> AreaShift) : 0;
    }

    /// <summary>Whether this is a character's id. The NPC in the friends list has none.</summary>
    internal static bool IsRole(string id) => long.TryParse(id, CultureInfo.InvariantCulture, out _);

    public bool IsMyFriend(string roleId) => FindFriend(roleId) != null;

    public bool IsBlocked(string roleId) => Find(BlackList, roleId) != null;

    /// <returns>Null if the player isn't in any list.</returns>
    public FriendInfo? FindPersonInfo(string roleId) => FindFriend(roleId) ?? Find(RecentContactsList, roleId)
        ?? Find(RecentTeamList, roleId) ?? Find(BlackList, roleId) ?? Find(ApplyFriendsList, roleId);

    /// <summary>Requests all lists again after a script has renewed the connection.</summary>
    public void LoginReconnect() => SendLogin();

    /// <summary>Shows the player as offline until <see cref="LoginReconnect"/> or the next room.</summary>
    public void LogoutReconnect()
    {
        if (CurrentUserID.Length == 0)
            return;
        isLoggedOut = true;
        Send(new Client_LogoutFriendReq { Appid = appid, Uid = CurrentUserID });
        ClearFriends();
    }

    /// <summary>Called when the player has entered a room.</summary>
    public void Login(long roleId)
    {
        string id = roleId.ToString(CultureInfo.InvariantCulture);
        if (id == CurrentUserID && !isLoggedOut)
        {
            foreach (var (role, operation) in unsentBlocks.ToArray())
                SendBlock(operation, role);
            return;
        }
        if (!isListening)
        {
            isListening = true;
            GameEvents.GameServerReconnectSuccessMsg.Add(SendLogin);
            XTimerManager.Instance.AddTimer(this, OnUpdateFriendsList, gapTime: 1, times: 0);
        }
        Logout(roleId);
        CurrentUserID = id;
        SendLogin();
    }

    /// <summary>Logs out, unless the player is this character.</summary>
    public void Logout(long roleId)
    {
        if (CurrentUserID != roleId.ToString(CultureInfo.InvariantCulture))
            OnLogoutClean();
    }

    public void OnLogoutClean()
    {
        LogoutReconnect();
        ClearFriends();
        CurrentUserID = "";
        unsentBlocks.Clear();
    }

    FriendInfo? FindFriend(string roleId) => Find(FriendsList, roleId) ?? Find(GlobalFriendsList, roleId);

    static FriendInfo? Find(List<FriendInfo> list, string roleId) => list.Find(person => person.RoleID == roleId);

    static void Send<T>(T request) where T : IMessage<T> => GNetUtil.SendNetMessage(request, GLobbyTcpConnect.Name);

    /// <summary>Clears the lists and logs in to the friend service, which then sends the current lists.</summary>
    void SendLogin()
    {
        if (CurrentUserID.Length == 0)
            return;
        isLoggedOut = false;
        FriendsList.Clear();
        GlobalFriendsList.Clear();
        BlackList.Clear();
        ApplyFriendsList.Clear();
        Send(new Client_LoginFriendReq { Appid = appid, Uid = CurrentUserID, Token = token });
    }

    /// <summary>Called once a second.</summary>
    void OnUpdateFriendsList()
    {
        bool hasChanged = false;
        foreach (var friend in FriendsList)
            hasChanged |= friend.CountDown();
        foreach (var friend in GlobalFriendsList)
            hasChanged |= friend.CountDown();
        if (hasChanged)
            GameEvents.LevelMsg_OnRefreshFriendsList.Raise(null);
    }

    void Refresh(FriendInfo? changed = null)
    {
        FriendsList.Sort(SortFriendListWithOnlineAndTime);
        GlobalFriendsList.Sort(SortFriendListWithOnlineAndTime);
        RecentContactsList.Sort(SortFriendListWithOnlineAndTime);
        RecentTeamList.Sort(SortFriendListWithTime);
        BlackList.Sort(SortFriendListWithTime);
        ApplyFriendsList.Sort(SortFriendListWithTime);
        GameEvents.LevelMsg_OnRefreshFriendsList.Raise(changed);
    }
}
