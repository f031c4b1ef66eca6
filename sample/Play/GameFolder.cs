using Engine;
using Game;

namespace Play;

/// <summary>
/// The folder of a running game. Games that run at the same time have their own logs, photos and downloads. The settings of their players
/// are elsewhere, see <see cref="PlayerSettings"/>.
/// </summary>
public static class GameFolder
{
    /// <summary>Takes the first folder that no other game is using, and makes it the game's folder.</summary>
    /// <returns>Keeps the folder until it is disposed. Null if the disk can't be written, which the launcher reports.</returns>
    public static IDisposable? Take()
    {
        foreach (string folder in PlayerSettings.GameFolders(Folders.Persistent))
        {
            try
            {
                var taken = SafeFile.Lock(Path.Combine(folder, "game.lock"), TimeSpan.Zero);
                Folders.Persistent = folder;
                return taken;
            }
            catch (IOException)
            {
                // Another game is using it.
            }
            catch (UnauthorizedAccessException)
            {
                break;
            }
        }
        return null;
    }
}
