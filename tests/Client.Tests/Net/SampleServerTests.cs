using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class SampleServerTests
{
    [Fact]
    public void RolesAreKeptAsReadableFiles()
    {
        string folder = Directory.CreateTempSubdirectory("players-").FullName;
        try
        {
            var book = new PlayerBook(folder);
            string[] accounts = ["ann", "../ann", "Ann/.", "Ännchen"];
            foreach (string account in accounts)
            {
                var made = book.Create(account, new Role_Base_Info { Name = "Role of " + account, ModId = 2 })!;
                made.X = -50;
                book.Save(made);
            }
            Assert.Null(book.Create("ann", new Role_Base_Info { Name = "Role of ann" }));
            Assert.Equal(accounts.Length, Directory.GetFiles(Path.Combine(folder, "accounts")).Length);
            Assert.Contains("\"name\": \"Role of ann\"", File.ReadAllText(Path.Combine(folder, "roles", "7001.json")));

            var reopened = new PlayerBook(folder);
            foreach (string account in accounts)
            {
                var role = Assert.Single(reopened.RolesOf(account));
                Assert.Equal(("Role of " + account, 2, -50), (role.Card.Name, role.Card.ModId, role.X));
            }
            string pass = reopened.IssuePass(7001);
            Assert.Null(reopened.Admit(7002, pass));
            Assert.Equal("ann", reopened.Admit(7001, pass)!.Account);
            Assert.False(reopened.Delete("Ännchen", 7001));
            Assert.True(reopened.Delete("ann", 7001));
            Assert.Empty(reopened.RolesOf("ann"));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }
}
