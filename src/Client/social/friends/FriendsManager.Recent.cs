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

    /// <summary>The latest contact is last. A full list drops the first.</summary>
    public List<FriendInfo> RecentContactsList { get; } = [];

    /// <inheritdoc cref="RecentContactsList"/>
    public List<FriendInfo> RecentTeamList { get; } = [];

    public void AddRecentContacts(string roleId)
    {
        AddRecent(RecentContactsList, new FriendInfo { RoleID = roleId });
        ChatManager.GetInstance().BuildFriendsChannel(roleId, name: "");
    }

    public void AddRecentTeam(long roleId) => AddRecent(RecentTeamList, new FriendInfo { RoleID = roleId.ToString(CultureInfo.InvariantCulture) });

    void AddRecent(List<FriendInfo> list, FriendInfo person)
    {
        if (list.LastOrDefault()?.RoleID == person.RoleID)
            return;
        if (Find(list, person.RoleID) is { } existing)
        {
            list.Remove(existing);
            list.Add(existing);
        }
        else
            Add(list, person);
        if (list.Count > MaxRecentListNum)
            list.RemoveAt(0);
        SaveRecentFriendInfo();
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
        Preferences.Set(KeyOf(RecentContactsListSaveString), string.Join(',', RecentContactsList.Select(person => person.RoleID)));
        Preferences.Set(KeyOf(RecentTeamListSaveString), string.Join(',', RecentTeamList.Select(person => person.RoleID)));
    }

    /// <summary>Each character has lists of its own.</summary>
    string KeyOf(string list) => $"{list} {CurrentUserID}";
}
