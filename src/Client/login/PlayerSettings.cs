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

    public void Dispose() => file?.Dispose();

    /// <param name="account">The name of the account that has logged in. Guests have no name, and use the settings of the game.</param>
    /// <returns>Whether the settings have changed.</returns>
    internal static bool ChangeTo(string account)
    {
        IsPlayerUncertain = false;
        return current != null && current.Use(account);
    }

    bool Use(string account)
    {
        string player = account.Length == 0 ? Folders.Persistent
            : Path.Combine(root, Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(account)))[..16]);
        if (player == Folders.Settings)
            return false;

        // What was set before anybody had logged in belongs to the first player who does.
        bool isFirst = Folders.Settings == Folders.Persistent && !Directory.Exists(player);
        Preferences.Finish();
        if (!TryUse(player, copied: isFirst ? Path.Combine(Folders.Persistent, Preferences.FileName) : null))
        {
            // The game has locked its own folder, a player may be about to be logged out in another game, or the disk is full.
            file?.Dispose();
            Folders.Settings = player;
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
            var locked = SafeFile.Lock(Path.Combine(player, "game.lock"), TimeSpan.Zero);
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
