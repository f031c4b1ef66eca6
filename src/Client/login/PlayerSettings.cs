using System.Security.Cryptography;
using System.Text;
using Engine;

namespace Game;

/// <summary>
/// Players who share this computer have their own settings, whichever game they play in. A game starts with those of the player who was
/// here last and isn't playing now, and changes them when another player logs in.
/// </summary>
[NotReplaceable]
public sealed class PlayerSettings : IDisposable
{
    const int MaxGuests = 16;

    static PlayerSettings? current;

    readonly string root;

    /// <summary>Locked while the player is playing.</summary>
    IDisposable? file;

    /// <param name="root">Contains a folder for each player.</param>
    public PlayerSettings(string root)
    {
        (this.root, current) = (root, this);
        string[] players = Directory.Exists(root) ? Directory.GetDirectories(root) : [];
        IsPlayerUncertain = players.OrderBy(Directory.GetLastWriteTimeUtc).Count(player => TryUse(player)) > 1;
    }

    /// <summary>Nobody has logged in yet, and several players share this computer who aren't playing now.</summary>
    internal static bool IsPlayerUncertain { get; private set; }

    /// <summary>
    /// The folders of the games. A guest uses the first one without another guest, even if it belongs to another game. Otherwise, the guest's
    /// account would depend on which game was started first.
    /// </summary>
    string[] GuestFolders => [.. Enumerable.Range(1, MaxGuests).Select(guest => Path.GetDirectoryName(root) + (guest == 1 ? "" : $"-{guest}"))];

    public void Dispose() => file?.Dispose();

    /// <param name="account">The name of the account that has logged in. Guests have no name.</param>
    /// <returns>Whether the settings have changed.</returns>
    internal static bool ChangeTo(string account)
    {
        IsPlayerUncertain = false;
        return current != null && current.Use(account);
    }

    bool Use(string account)
    {
        string[] folders = account.Length == 0 ? GuestFolders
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
            Folders.Settings = folders[0];
        }
        return true;
    }

    /// <param name="copied">The file with a new player's first settings, if there are any.</param>
    bool TryUse(string player, string? copied = null)
    {
        try
        {
            if (File.Exists(copied))
                SafeFile.Write(Path.Combine(player, Preferences.FileName), File.ReadAllBytes(copied));
            var locked = SafeFile.Lock(Path.Combine(player, "player.lock"), TimeSpan.Zero);
            file?.Dispose();
            (file, Folders.Settings) = (locked, player);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }
}
