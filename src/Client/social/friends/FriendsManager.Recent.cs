using System.Globalization;
using Engine;

namespace Game;

// Recent chat partners and team members. They are saved on this machine.
public sealed partial class FriendsManager
{
    const int MaxRecentListNum = 30;
    const string RecentListsUserIdString = "FriendRecentUserId";
    const string RecentContactsListSaveString = "FriendRecentContactsList";
    const string RecentTeamListSaveString = "FriendRecentTeamList";

    /// <summary>Whether the stored lists were loaded. Saving earlier would overwrite them.</summary>
    bool isRecentLoaded;

    /// <summary>Chat partners, and friends as long as there is room. Sorted like <see cref="FriendsList"/>.</summary>
    public List<FriendInfo> RecentContactsList { get; } = [];

    /// <summary>The latest team member comes first.</summary>
    public List<FriendInfo> RecentTeamList { get; } = [];

    public void AddRecentContacts(string roleId)
    {
        AddRecent(RecentContactsList, GetFriendWithRoleID(roleId));
        ChatManager.GetInstance().BuildFriendsChannel(roleId, name: "");
    }

    public void AddRecentTeam(long roleId) => AddRecent(RecentTeamList, new FriendInfo { RoleID = roleId.ToString(CultureInfo.InvariantCulture) });

    /// <summary>Makes a player the latest in a list. If it is full, the earliest one is removed.</summary>
    void AddRecent(List<FriendInfo> list, FriendInfo person)
    {
        ulong latest = list.Select(static other => other.Time).DefaultIfEmpty().Max();
        var known = Find(list, person.RoleID);
        if (latest > 0 && known?.Time == latest)
            return;
        if (known == null)
            Add(list, person);
        (known ?? person).Time = latest + 1;
        if (list.Count > MaxRecentListNum)
            list.Remove(list.MinBy(static other => other.Time)!);
        SaveRecentFriendInfo();
        Refresh();
    }

    void LoadRecentFriendInfo()
    {
        if (isRecentLoaded)
            return;
        foreach (string role in Saved(RecentTeamListSaveString))
            AddRecent(RecentTeamList, new FriendInfo { RoleID = role });
        foreach (string role in Saved(RecentContactsListSaveString))
            AddRecentContacts(role);
        isRecentLoaded = true;
        SaveRecentFriendInfo();

        IEnumerable<string> Saved(string list)
        {
            // Earlier versions only saved the lists of the latest character.
            string former = Preferences.GetText(RecentListsUserIdString) == CurrentUserID ? Preferences.GetText(list) : "";
            return Preferences.GetText(KeyOf(list), former).Split(',').Where(IsRole);
        }
    }

    void SaveRecentFriendInfo()
    {
        if (!isRecentLoaded)
            return;
        Save(RecentContactsListSaveString, RecentContactsList);
        Save(RecentTeamListSaveString, RecentTeamList);

        // The earliest comes first.
        void Save(string key, List<FriendInfo> list) =>
            Preferences.Set(KeyOf(key), string.Join(',', list.OrderBy(static person => person.Time).Select(static person => person.RoleID)));
    }

    /// <summary>Each character has lists of its own.</summary>
    string KeyOf(string list) => $"{list} {CurrentUserID}";
}
