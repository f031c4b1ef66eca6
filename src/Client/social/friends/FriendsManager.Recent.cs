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

    internal void AddRecentContacts(string roleId) => AddRecent(RecentContactsList, roleId);

    public void AddRecentTeam(long roleId) => AddRecent(RecentTeamList, roleId.ToString(CultureInfo.InvariantCulture));

    void AddRecent(List<FriendInfo> list, string roleId)
    {
        if (list.LastOrDefault()?.RoleID == roleId)
            return;
        if (Find(list, roleId) is { } existing)
        {
            list.Remove(existing);
            list.Add(existing);
        }
        else
            Add(list, new FriendInfo { RoleID = roleId });
        if (list.Count > MaxRecentListNum)
            list.RemoveAt(0);
        SaveRecentFriendInfo();
    }

    /// <summary>The stored lists belong to one character. Other characters start with empty lists.</summary>
    void LoadRecentFriendInfo()
    {
        if (isRecentLoaded)
            return;
        if (Preferences.GetText(RecentListsUserIdString) == CurrentUserID)
        {
            foreach (string role in Saved(RecentTeamListSaveString))
                AddRecent(RecentTeamList, role);
            foreach (string role in Saved(RecentContactsListSaveString))
            {
                AddRecentContacts(role);
                ChatManager.GetInstance().BuildFriendsChannel(role, name: "");
            }
        }
        isRecentLoaded = true;
        SaveRecentFriendInfo();

        // Two games on one machine share their preferences, and the other game may have just saved this player as a contact.
        IEnumerable<string> Saved(string key) =>
            Preferences.GetText(key).Split(',', StringSplitOptions.RemoveEmptyEntries).Where(role => role != CurrentUserID);
    }

    void SaveRecentFriendInfo()
    {
        if (!isRecentLoaded)
            return;
        Preferences.Set(RecentListsUserIdString, CurrentUserID);
        Preferences.Set(RecentContactsListSaveString, string.Join(',', RecentContactsList.Select(person => person.RoleID)));
        Preferences.Set(RecentTeamListSaveString, string.Join(',', RecentTeamList.Select(person => person.RoleID)));
    }
}
