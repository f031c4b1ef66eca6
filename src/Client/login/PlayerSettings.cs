using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Engine;

namespace Game;

/// <summary>
/// Players who share this computer have their own settings, whichever game they play in. A game starts with those of the player who was
/// here last and isn't playing now, and changes them when another player logs in.
/// </summary>
[NotReplaceable]
public sealed class PlayerSettings : IDisposable
{
    /// <summary>Preferences whose names begin with this are the account of a guest. Other players never get them.</summary>
    public const string GuestAccount = "Guest";

    const int MaxGames = 16;

    /// <summary>Locked while the player is playing. Its time is when the player was here last.</summary>
    const string LockFile = "player.lock";

    static PlayerSettings? current;

    readonly string root;

    /// <summary>The folder with the settings in use. Null before the first login on this computer.</summary>
    string? player;

    FileStream? file;

    /// <param name="root">Contains a folder for each player.</param>
    public PlayerSettings(string root)
    {
        (this.root, current) = (root, this);
        if (Directory.Exists(root))
            _ = Directory.GetDirectories(root).OrderByDescending(static player => File.GetLastWriteTimeUtc(Path.Combine(player, LockFile)))
                .Any(player => TryUse(player));
    }

    /// <summary>The folders of games that run at the same time: "Tovrin", then "Tovrin-2" and so on.</summary>
    public static IEnumerable<string> GameFolders(string first) =>
        Enumerable.Range(1, MaxGames).Select(game => game == 1 ? first : $"{first}-{game}");

    public void Dispose()
    {
        // If another game was using the settings when the player logged in, they aren't locked yet.
        if (file != null || player != null && TryUse(player))
        {
            SetTime(file!);
            file!.Dispose();
        }
        (player, file) = (null, null);
    }

    /// <param name="account">The id of the account that has logged in. Empty for guests.</param>
    /// <returns>Whether the settings have changed.</returns>
    internal static bool ChangeTo(string account) => current != null && current.Use(account);

    bool Use(string account)
    {
        // A guest uses the first folder of a game without another guest. Otherwise, the guest's account would depend on which game was
        // started first.
        string[] folders = account.Length == 0 ? [.. GameFolders(Path.GetDirectoryName(root)!)]
            : [Path.Combine(root, Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(account)))[..16])];
        if (file != null && folders.Contains(Folders.Settings))
            return false;

        // What was set before anybody had logged in belongs to the first player who does.
        bool isFirst = Folders.Settings == Folders.Persistent && !Directory.Exists(folders[0]);
        Preferences.Finish();
        if (!folders.Any(folder => TryUse(folder, copied: isFirst ? Path.Combine(Folders.Persistent, Preferences.FileName) : null)))
        {
            // The player may be about to be logged out in another game, or the disk is full.
            file?.Dispose();
            (file, Folders.Settings) = (null, player = folders[0]);
        }
        return true;
    }

    /// <param name="copied">The file with a new player's first settings, if there are any.</param>
    bool TryUse(string player, string? copied = null)
    {
        try
        {
            if (File.Exists(copied))
            {
                var settings = (Json.Read<Dictionary<string, string>>(File.ReadAllText(copied)) ?? [])
                    .Where(static setting => !setting.Key.StartsWith(GuestAccount, StringComparison.Ordinal)).ToDictionary();
                SafeFile.Write(Path.Combine(player, Preferences.FileName), Encoding.UTF8.GetBytes(Json.Write(settings, indented: true)));
            }
            var locked = SafeFile.Lock(Path.Combine(player, LockFile), TimeSpan.Zero);
            SetTime(locked); // The game may crash.
            file?.Dispose();
            (file, Folders.Settings) = (locked, this.player = player);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or JsonException)
        {
            return false;
        }
    }

    static void SetTime(FileStream file) => File.SetLastWriteTimeUtc(file.SafeFileHandle, DateTime.UtcNow);
}
