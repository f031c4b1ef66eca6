using System.Globalization;
using System.Text.Json;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>The lists of people that windows show.</summary>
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

/// <summary>What the friend service is asked about a role for; it says it again in its answer.</summary>
[ForScripts]
public static class SelectFriendMessage
{
    public const string UpdateFriendInfo = nameof(UpdateFriendInfo);
    public const string SearchFriend = nameof(SearchFriend);
    public const string SearchPersonInfo = nameof(SearchPersonInfo);
    public const string AddFriend = nameof(AddFriend);
    public const string SearchDungeonPerson = nameof(SearchDungeonPerson);
}

// What scripts ask of the lists.
public sealed partial class FriendsManager
{
    /// <summary>Seconds. Who has no answer by then may ask anew.</summary>
    const int ApplicationOverdueTime = 7 * 24 * 60 * 60;

    /// <summary>In seconds, for scripts that count down themselves how long somebody is invited, and isn't asked again when he refuses.</summary>
    public int InvitedTime => 20;

    /// <inheritdoc cref="InvitedTime"/>
    public int RefusedTime => 10;

    /// <summary>What a window shows at the moment.</summary>
    public GroupType CurrentGroupType { get; set; }

    /// <inheritdoc cref="CurrentGroupType"/>
    public Group CurrentGroup { get; set; }

    /// <summary>Friends who are in the valley, and in no team.</summary>
    public List<FriendInfo> InviteLists =>
        FriendsList.FindAll(friend => friend is { Status: NotifyType.FriendChangeScene3, IsTeam: 0 });

    public static bool IsCanInvited(FriendInfo? person) =>
        person is { Status: not NotifyType.FriendChangeScene1, BeRefusedTime: < 1 };

    /// <summary>He is in a world that is somebody's own.</summary>
    public static bool IsFriendInPersonWorld(FriendInfo person) =>
        person is { Status: NotifyType.FriendChangeScene2, RoomInfo: { charpter: not 0, masterid: not 0 } };

    public static FriendInfoData? GetFriendInfoData(ByteString text) => FriendInfoData.Parse(text);

    /// <summary>Whether the account is linked with that of the platform whose friends are listed.</summary>
    public static bool IsBindFaceBook(PlatformLoginData? login)
    {
        try
        {
            return JsonSerializer.Deserialize<PlatformLoginBindListData[]>(login?.bindList ?? "[]")?.Any(one => one.channelid == LinkedChannel) == true;
        }
        catch (JsonException)
        {
            return false;
        }
    }

    public static bool IsValidTime(long time) => UtilFunc.ServerNow() - time <= ApplicationOverdueTime;

    /// <returns>Whole minutes since then.</returns>
    public static long GetAfterMinuteTime(long time) => (UtilFunc.ServerNow() - time) / 60;

    /// <returns>0 when the text is no such number.</returns>
    public static uint GetRoleID(string text) => uint.TryParse(text, CultureInfo.InvariantCulture, out uint id) ? id : 0;

    public static string GetNotEmptyString(string? text) => text ?? "";

    public List<FriendInfo> GetFriendsInPersonWorldList() => FriendsList.FindAll(IsFriendInPersonWorld);

    /// <summary>Those of whom the service has said where they are.</summary>
    public List<FriendInfo> GetFriendsListExist() => FriendsList.FindAll(IsPlaced);

    /// <inheritdoc cref="GetFriendsListExist"/>
    public List<FriendInfo> GetRecentContactsListExist() => RecentContactsList.FindAll(IsPlaced);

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

    /// <returns>Somebody of whom only the id is known when he is neither a friend nor was talked with.</returns>
    public FriendInfo GetFriendWithRoleID(string roleId) =>
        FindFriend(roleId) ?? Find(RecentContactsList, roleId) ?? new FriendInfo { RoleID = roleId };

    public FriendInfo? GetApplicationListItem(string roleId) => Find(ApplyFriendsList, roleId);

    /// <inheritdoc cref="GetApplicationListItem"/>
    public FriendInfo? GetFriendFromApplicationList(string roleId) => GetApplicationListItem(roleId);

    public string GetNameFromRecentList(string roleId) => Find(RecentContactsList, roleId)?.Name ?? "";

    static bool IsPlaced(FriendInfo person) => person.Status != NotifyType.FriendNone;
}
