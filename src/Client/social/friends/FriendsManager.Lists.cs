using System.Globalization;
using System.Text.Json;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>The lists that windows can show.</summary>
[ForScripts]
public enum GroupType
{
    RecentContacts,
    RecentTeam,
    Friends,
    Black,
}

[ForScripts]
public enum Group
{
    Recent,
    Contacts,
}

/// <summary>Why the client requests a character's details. The service returns this reason in its response.</summary>
[ForScripts]
public static class SelectFriendMessage
{
    public const string UpdateFriendInfo = nameof(UpdateFriendInfo);
    public const string SearchFriend = nameof(SearchFriend);
    public const string SearchPersonInfo = nameof(SearchPersonInfo);
    public const string AddFriend = nameof(AddFriend);
    public const string SearchDungeonPerson = nameof(SearchDungeonPerson);
}

// The lists, how they change, and checks for scripts.
public sealed partial class FriendsManager
{
    /// <summary>In seconds. Older friend requests are deleted.</summary>
    const int ApplicationOverdueTime = 7 * 24 * 60 * 60;

    /// <summary>For scripts: how many seconds an invitation is open.</summary>
    public int InvitedTime => 20;

    /// <summary>For scripts: how many seconds a friend can't be invited again after declining.</summary>
    public int RefusedTime => 10;

    /// <summary>The list that the friends window currently shows.</summary>
    public GroupType CurrentGroupType { get; set; }

    /// <summary>The group of lists that the friends window currently shows.</summary>
    public Group CurrentGroup { get; set; }

    /// <summary>Friends in the valley who aren't in a team.</summary>
    public List<FriendInfo> InviteLists =>
        FriendsList.FindAll(friend => friend is { Status: FriendPlace.Valley, IsTeam: 0 });

    public static bool IsCanInvited(FriendInfo? person) =>
        person is { Status: not FriendPlace.Offline, BeRefusedTime: < 1 };

    /// <summary>See <see cref="FriendPlace.PersonalWorld"/>.</summary>
    public static bool IsFriendInPersonWorld(FriendInfo person) =>
        person is { Status: FriendPlace.PersonalWorld, RoomInfo: { charpter: not 0, masterid: not 0 } };

    public static FriendInfoData? GetFriendInfoData(ByteString text) => FriendInfoData.Parse(text);

    /// <summary>Whether the account is linked with the social network of <see cref="FaceBookList"/>.</summary>
    public static bool IsBindFaceBook(PlatformLoginData? login)
    {
        try
        {
            return JsonSerializer.Deserialize<PlatformLoginBindListData[]>(login?.bindList ?? "[]")?.Any(binding => binding?.channelid == LinkedChannel) == true;
        }
        catch (JsonException)
        {
            return false;
        }
    }

    /// <summary>Whether a friend request from this time still counts.</summary>
    public static bool IsValidTime(long time) => UtilFunc.ServerNow() - time <= ApplicationOverdueTime;

    /// <returns>How many minutes ago this was.</returns>
    public static long GetAfterMinuteTime(long time) => (UtilFunc.ServerNow() - time) / 60;

    /// <returns>0 if the text isn't a 32-bit number.</returns>
    public static uint GetRoleID(string text) => uint.TryParse(text, CultureInfo.InvariantCulture, out uint id) ? id : 0;

    public static string GetNotEmptyString(string? text) => text ?? "";

    public List<FriendInfo> GetFriendsInPersonWorldList() => FriendsList.FindAll(IsFriendInPersonWorld);

    /// <summary>Only players whose status is known.</summary>
    public List<FriendInfo> GetFriendsListExist() => FriendsList.FindAll(HasStatus);

    /// <inheritdoc cref="GetFriendsListExist"/>
    public List<FriendInfo> GetRecentContactsListExist() => RecentContactsList.FindAll(HasStatus);

    public List<FriendInfo> GetFriendsList() => FriendsList;

    public List<FriendInfo> GetGlobalFriendsList() => GlobalFriendsList;

    public List<FriendInfo> GetFaceBookFriendsList() => FaceBookList;

    public List<FriendInfo> GetRecentContactsList() => RecentContactsList;

    public List<FriendInfo> GetRecentTeamsList() => RecentTeamList;

    public List<FriendInfo> GetBlackList() => BlackList;

    public List<FriendInfo> GetApplyFriendsList() => ApplyFriendsList;

    public List<FriendInfo>? GetCurrentFriendsList() => CurrentGroupType switch
    {
        GroupType.RecentContacts => RecentContactsList,
        GroupType.RecentTeam => RecentTeamList,
        GroupType.Friends => FriendsList,
        GroupType.Black => BlackList,
        _ => null,
    };

    public bool IsMyGlobalFriend(string roleId) => Find(GlobalFriendsList, roleId) != null;

    /// <returns>A new record with only the id if the player is neither a friend nor a contact.</returns>
    public FriendInfo GetFriendWithRoleID(string roleId) =>
        FindFriend(roleId) ?? Find(RecentContactsList, roleId) ?? new FriendInfo { RoleID = roleId };

    public FriendInfo? GetApplicationListItem(string roleId) => Find(ApplyFriendsList, roleId);

    public FriendInfo? GetFriendFromApplicationList(string roleId) => GetApplicationListItem(roleId);

    public string GetNameFromRecentList(string roleId) => Find(RecentContactsList, roleId)?.Name ?? "";

    /// <summary>Adds a friend of the player's own area.</summary>
    public void AddFriendsList(FriendInfo friend) => AddFriend(FriendsList, friend);

    public void AddGlobalFriendsList(FriendInfo friend) => AddFriend(GlobalFriendsList, friend);

    public void AddFaceBookFriendsList(FriendInfo friend) => Add(FaceBookList, friend);

    public void AddApplication(FriendInfo person) => Add(ApplyFriendsList, person);

    public void AddBlockList(FriendInfo person) => Add(BlackList, person);

    public void DeleteBlockList(string roleId) => Remove(BlackList, roleId);

    /// <summary>Removes a former friend and their chat.</summary>
    public void DeleteFriendsList(FriendInfo friend)
    {
        if (RecentContactsList.RemoveAll(person => person.RoleID == friend.RoleID) > 0)
            SaveRecentFriendInfo();
        ChatManager.GetInstance().RemoveFriendsChannel(friend.RoleID);
        Remove(FriendsList, friend.RoleID);
        Remove(GlobalFriendsList, friend.RoleID);
    }

    /// <summary>Makes a friend of somebody who has sent a request.</summary>
    public void AcceptFriend(string roleId)
    {
        var friend = GetApplicationListItem(roleId) ?? new FriendInfo { RoleID = roleId };
        ApplyFriendsList.Remove(friend);
        AddNewFriend(friend);
        Refresh(friend);
    }

    /// <summary>Removes a friend request.</summary>
    public void RefuseFriend(string roleId)
    {
        Remove(ApplyFriendsList, roleId);
        GameEvents.LevelMsg_OnDeleteApplication.Raise(roleId);
    }

    /// <summary>Updates the player's records in all lists.</summary>
    public void UpdateFriendsInfo(FriendInfo latest)
    {
        foreach (var person in RecordsOf(latest.RoleID))
            person.SetInfo(latest);
        Refresh(latest);
    }

    /// <inheritdoc cref="UpdateFriendsInfo(FriendInfo)"/>
    public void UpdateFriendsInfo(FriendInfoData details)
    {
        foreach (var person in RecordsOf($"{details.role_id}"))
            person.SetInfoData(details);
        GameEvents.LevelMsg_OnRefreshFriendsList.Raise(null);
    }

    /// <summary>Empties all lists.</summary>
    public void ClearFriends()
    {
        foreach (var list in lists)
            list.Clear();
        isRecentLoaded = false;
    }

    /// <summary>
    /// Adds a friend, who is also a contact unless that list is full: the friend would displace another player whom the player has
    /// written to.
    /// </summary>
    void AddFriend(List<FriendInfo> list, FriendInfo friend)
    {
        friend = Find(RecentContactsList, friend.RoleID) ?? friend; // keeps their name and their place in the order
        Add(list, friend);
        ChatManager.GetInstance().BuildFriendsChannel(friend.RoleID, friend.Name);
        if (RecentContactsList.Count < MaxRecentListNum && !RecentContactsList.Contains(friend))
            RecentContactsList.Add(friend);
    }

    /// <summary>Adds a player to a list, and requests their details.</summary>
    void Add(List<FriendInfo> list, FriendInfo person)
    {
        if (Find(list, person.RoleID) == null)
            list.Add(person);
        SendIDSelectFriend(person.RoleID, SelectFriendMessage.UpdateFriendInfo);
    }

    void Remove(List<FriendInfo> list, string roleId)
    {
        list.RemoveAll(person => person.RoleID == roleId);
        Refresh();
    }

    /// <summary>The player's records in all lists.</summary>
    IEnumerable<FriendInfo> RecordsOf(string roleId) => lists.Select(list => Find(list, roleId)).OfType<FriendInfo>();

    static bool HasStatus(FriendInfo person) => person.Status != FriendPlace.Unknown;
}
