using System.Globalization;
using Engine;

namespace Game;

/// <summary>Whom the player has asked to join his team, so that nobody is asked again and again. It outlives the game when it is saved.</summary>
[ForScripts]
public static class TeamInviteHelper
{
    const string Key = "TeamInviteHelper";
    const int SecondsForAnAnswer = 15;
    const int Nothing = 0;
    const int Asked = 1;

    static readonly Dictionary<string, PlayerInviteInfo> invitations = [];
    static bool isRead;

    /// <summary>Reads what was kept, once.</summary>
    public static void Init()
    {
        if (isRead)
            return;
        isRead = true;
        foreach (string line in Preferences.GetText(Key).Split('\n', StringSplitOptions.RemoveEmptyEntries))
        {
            // Names may have commas.
            string[] parts = line.Split(',');
            int[] numbers = [.. parts.TakeLast(4).Select(part => int.TryParse(part, CultureInfo.InvariantCulture, out int number) ? number : -1)];
            if (parts.Length < 5 || numbers.Contains(-1))
            {
                Log.Warning($"\"{line}\" is no invitation, and passed over");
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
        if (info.Status == Asked)
            info.Status = Nothing;
        else if (info.Status != Nothing)
            info.Clear();
        return info;
    }

    public static void Invited(string name)
    {
        var info = GetPlayer(name);
        (info.Status, info.AllTime, info.LastTimeStamp) = (Asked, SecondsForAnAnswer, UtilFunc.ClientNow());
        info.RefuseCount++;
    }

    /// <param name="ok">He has come along.</param>
    public static void SetInviteConfirm(string name, bool ok)
    {
        if (ok)
            GetPlayer(name).Clear();
    }

    [ForScripts]
    public sealed class PlayerInviteInfo(string name)
    {
        public string PlayerName => name;

        /// <summary>0: he can be asked; 1: he has been, and may still answer.</summary>
        public int Status { get; set; }

        /// <summary>Seconds that it lasts.</summary>
        public int AllTime { get; set; }

        /// <summary>How often he was asked since he came along last.</summary>
        public int RefuseCount { get; set; }

        /// <summary>When it began; seconds since 1970.</summary>
        public int LastTimeStamp { get; set; }

        /// <summary>Seconds that are left; none when the clock was put back meanwhile.</summary>
        public int LastTime => AllTime + LastTimeStamp - UtilFunc.ClientNow() is var left && left <= AllTime ? left : 0;

        public void Clear() => Status = AllTime = RefuseCount = LastTimeStamp = 0;
    }
}
