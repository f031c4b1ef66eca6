using System.Globalization;
using Engine;

namespace Game;

/// <summary>Records the player's team invitations, so that scripts don't let the player repeat them too often.</summary>
[ForScripts]
public static class TeamInviteHelper
{
    const string Key = "TeamInviteHelper";
    const int SecondsToRespond = 15;
    const int NotInvited = 0;
    const int Pending = 1;

    static readonly Dictionary<string, PlayerInviteInfo> invitations = [];
    static bool isLoaded;

    /// <summary>Reads the saved invitations. Further calls do nothing.</summary>
    public static void Init()
    {
        if (isLoaded)
            return;
        isLoaded = true;
        foreach (string line in Preferences.GetText(Key).Split('\n', StringSplitOptions.RemoveEmptyEntries))
        {
            // Names may have commas.
            string[] parts = line.Split(',');
            int[] numbers = [.. parts.TakeLast(4).Select(part => int.TryParse(part, CultureInfo.InvariantCulture, out int number) ? number : -1)];
            if (parts.Length < 5 || numbers.Contains(-1))
            {
                Log.Warning($"\"{line}\" isn't a valid invitation, so it is ignored");
                continue;
            }
            string name = string.Join(',', parts.SkipLast(4));
            invitations[name] = new PlayerInviteInfo(name)
            {
                Status = numbers[0], AllTime = numbers[1], RefuseCount = numbers[2], LastTimeStamp = numbers[3],
            };
        }
    }

    public static void Save() => Preferences.Set(Key, string.Concat(invitations.Values.Select(info => string.Create(
        CultureInfo.InvariantCulture, $"{info.PlayerName},{info.Status},{info.AllTime},{info.RefuseCount},{info.LastTimeStamp}\n"))));

    public static PlayerInviteInfo GetPlayer(string name)
    {
        Init();
        if (!invitations.TryGetValue(name, out var info))
            invitations[name] = info = new PlayerInviteInfo(name);
        if (info.LastTime > 0)
            return info;
        if (info.Status == Pending)
            info.Status = NotInvited;
        else if (info.Status != NotInvited)
            info.Clear();
        return info;
    }

    public static void Invited(string name)
    {
        var info = GetPlayer(name);
        (info.Status, info.AllTime, info.LastTimeStamp) = (Pending, SecondsToRespond, UtilFunc.ClientNow());
        info.RefuseCount++;
    }

    /// <param name="ok">Whether the invited player has joined.</param>
    public static void SetInviteConfirm(string name, bool ok)
    {
        if (ok)
            GetPlayer(name).Clear();
    }

    [ForScripts]
    public sealed class PlayerInviteInfo(string name)
    {
        public string PlayerName => name;

        /// <summary>0 if the player can be invited; 1 while they can still respond.</summary>
        public int Status { get; set; }

        /// <summary>How long the invitation is open, in seconds.</summary>
        public int AllTime { get; set; }

        /// <summary>How often the player was invited since they last joined.</summary>
        public int RefuseCount { get; set; }

        /// <summary>When the latest invitation was sent, in seconds since 1970.</summary>
        public int LastTimeStamp { get; set; }

        /// <summary>How many seconds the invitation is still open; 0 if the system clock was set back.</summary>
        public int LastTime => AllTime + LastTimeStamp - UtilFunc.ClientNow() is var left && left <= AllTime ? left : 0;

        public void Clear() => Status = AllTime = RefuseCount = LastTimeStamp = 0;
    }
}
