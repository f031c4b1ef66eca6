/*
 * Checks that games running side by side get separate folders: the plain name first, then "-2" and
 * "-3". A folder whose lock is released goes to the next game that asks.
 */
using Engine;

namespace Play.Tests;

public sealed class GameFolderTests
{
    [Fact]
    public void GamesThatRunAtTheSameTime_HaveTheirOwnFolders()
    {
        string before = Folders.Persistent;
        string root = Directory.CreateTempSubdirectory("games-").FullName;
        string first = Path.Combine(root, "Tovrin");
        try
        {
            var ann = Take();
            var bob = Take();
            var cleo = Take();
            Assert.Equal([first, first + "-2", first + "-3"], new[] { ann.Folder, bob.Folder, cleo.Folder });

            // Bob starts his game again.
            bob.Lock.Dispose();
            Assert.Equal(bob.Folder, Take().Folder);
        }
        finally
        {
            Folders.Persistent = before;
            Directory.Delete(root, recursive: true);
        }

        (IDisposable Lock, string Folder) Take()
        {
            // GameFolder.Take changes this shared path to the folder it got, so each simulated
            // game has to start from the plain name again.
            Folders.Persistent = first;
            return (GameFolder.Take()!, Folders.Persistent);
        }
    }
}
