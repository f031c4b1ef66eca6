using Engine;

namespace Game;

// With whom the player has talked in private, also before the game's last start.
public sealed partial class FriendsManager
{
    const int MaxRecentListNum = 30;
    const string RecentFriendRecentUserIdString = "FriendRecentUserId";
    const string RecentContactsListSaveString = "FriendRecentContactsList";

    /// <summary>Nothing is kept before: it would replace what isn't known yet.</summary>
    bool isRecentLoaded;

    /// <summary>Who has been there longest comes first, and goes first when there are too many.</summary>
    public List<FriendInfo> RecentContactsList { get; } = [];

    internal void AddRecentContacts(string roleId)
    {
        if (Find(RecentContactsList, roleId) != null)
            return;
        Add(RecentContactsList, new FriendInfo { RoleID = roleId });
        if (RecentContactsList.Count > MaxRecentListNum)
            RecentContactsList.RemoveAt(0);
        if (isRecentLoaded)
            SaveRecentFriendInfo();
    }

    /// <summary>They belong to one role: another one begins anew.</summary>
    void LoadRecentFriendInfo()
    {
        if (isRecentLoaded)
            return;
        if (Preferences.GetText(RecentFriendRecentUserIdString) == CurrentUserID)
        {
            foreach (string role in Preferences.GetText(RecentContactsListSaveString).Split(',', StringSplitOptions.RemoveEmptyEntries))
            {
                AddRecentContacts(role);
                ChatManager.GetInstance().BuildFriendsChannel(role, "");
            }
        }
        isRecentLoaded = true;
        SaveRecentFriendInfo();
    }

    void SaveRecentFriendInfo()
    {
        Preferences.Set(RecentFriendRecentUserIdString, CurrentUserID);
        Preferences.Set(RecentContactsListSaveString, string.Join(',', RecentContactsList.Select(person => person.RoleID)));
    }
}
