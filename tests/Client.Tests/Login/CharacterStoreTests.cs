using System.Diagnostics;
using System.Net;
using System.Security.Cryptography;
using System.Text.Json;
using System.Text.Json.Nodes;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>What the sample servers keep of their players, and who they let in.</summary>
public sealed class CharacterStoreTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("players-").FullName;
    readonly TestTime time = new();
    readonly Database database;

    public CharacterStoreTests() => database = new Database(Records);

    string Records => Path.Combine(folder, "records");

    public void Dispose()
    {
        database.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void RolesAreKeptAsReadableRecords()
    {
        var book = new CharacterStore(database);
        foreach (string account in new[] { "ann", "bob" })
        {
            var made = book.Create(account, new Role_Base_Info { Name = "Role of " + account, ModId = 2 })!;
            made.X = -50;
            book.Save(made);
        }
        Assert.Null(book.Create("ann", new Role_Base_Info { Name = "Role of bob" }));
        ulong ann = book.RolesOf("ann")[0].Card.RoleId;
        var reopened = Reopen();
        Assert.Contains("\"name\": \"Role of ann\"", Kept.Read(Records, $"roles/{ann}"));
        var role = Assert.Single(reopened.RolesOf("ann"));
        Assert.Equal(("Role of ann", 2, -50), (role.Card.Name, role.Card.ModId, role.X));
        Assert.Same(role, reopened.Find("role of Ann "));
        Assert.False(reopened.Delete("bob", ann));
        Assert.True(reopened.Delete("ann", ann));
        Assert.Empty(reopened.RolesOf("ann"));
        reopened.Save(role);
        Assert.Empty(Reopen().RolesOf("ann"));
    }

    [Fact]
    public void DamagedRecordsAreSetAsideAndNoNumberIsGivenTwice()
    {
        var book = new CharacterStore(database, clock: time);
        ulong first = book.Create("ann", new Role_Base_Info { Name = "Ann" })!.Card.RoleId;
        foreach (string name in new[] { "Bob", "Eve", "Kim" })
            Assert.NotNull(book.Create("ann", new Role_Base_Info { Name = name }));
        Assert.True(book.Delete("ann", first + 3));
        database.Change("roles", $"{first}", static () => "{ \"account\": ");
        database.Change("roles", $"{first + 1}", static () => """{ "account": "ann", "card": null, "room": "meadow" }""");

        var reopened = Reopen();
        Assert.Equal("Eve", Assert.Single(reopened.RolesOf("ann")).Card.Name);
        database.Save();
        Assert.Equal("{ \"account\": ", Kept.Read(Records, $"roles (damaged)/{first}"));
        Assert.Equal(first + 4, reopened.Create("ann", new Role_Base_Info { Name = "Kim" })!.Card.RoleId);
    }

    [Fact]
    public void NobodyIsCalledWhatOthersCouldNotBear()
    {
        var book = new CharacterStore(database);
        Assert.Equal("Eve", book.Create("eve", new Role_Base_Info { Name = "Eve " })!.Card.Name);
        foreach (string name in new[] { "", " ", "Ann\nBob", new string('a', 41), "eve", " Eve", "Eve\u3164" })
            Assert.Null(book.Create("ann", new Role_Base_Info { Name = name }));
        Assert.Null(book.Create("ann", new Role_Base_Info { Name = "Ann", SkinInfo = new string('a', 1000) }));
        Assert.All(Enumerable.Range(0, 20), i => Assert.NotNull(book.Create("bob", new Role_Base_Info { Name = $"Bob {i}" })));
        Assert.Null(book.Create("bob", new Role_Base_Info { Name = "One too many" }));
    }

    [Theory]
    [InlineData("小明 Tom", RoleCreationError.None)]
    [InlineData("Jürgen Groß", RoleCreationError.None)]
    [InlineData("Лена", RoleCreationError.None)]
    [InlineData("Lan 2", RoleCreationError.None)]
    [InlineData("\u0410nna", RoleCreationError.MixedLetters)] // the first letter is Cyrillic
    [InlineData("Ann\u0251", RoleCreationError.MixedLetters)]
    [InlineData("\U0001D400nna", RoleCreationError.MixedLetters)]
    [InlineData("\u0421\u043E\u0440\u0430", RoleCreationError.NameTaken)] // as Copa
    [InlineData("Bi1l", RoleCreationError.NameTaken)]
    [InlineData("BiIl", RoleCreationError.NameTaken)]
    [InlineData("\uFF22ILL", RoleCreationError.NameTaken)]
    [InlineData("Arnold", RoleCreationError.NameTaken)]
    [InlineData("The vi11age", RoleCreationError.NameTaken)] // which writes letters, too
    [InlineData("odo", RoleCreationError.NameTaken)]
    [InlineData("Zoe\u0308", RoleCreationError.NameTaken)] // with the accent behind its letter
    [InlineData("Bi\u200Bll", RoleCreationError.NameTaken)]
    [InlineData("Bill\uFE0F", RoleCreationError.NameTaken)]
    [InlineData("Bill\U000E0061", RoleCreationError.NameTaken)]
    public void NobodyCanBeTakenForSomebodyElse(string name, RoleCreationError refusal)
    {
        var book = new CharacterStore(database);
        foreach (string known in new[] { "Bill", "Copa", "Amold", "Ian", "小红", "Zoë" })
            Assert.NotNull(book.Create("ann", new Role_Base_Info { Name = known }));
        var card = new Role_Base_Info { Name = name };
        Assert.Equal(refusal, book.ReasonToReject("eve", card));
        Assert.Equal(refusal == RoleCreationError.None, book.Create("eve", card) != null);
    }

    [Theory]
    [InlineData("Rene\u0301e", "Renée")]
    [InlineData("Vi\u00EA\u0323t", "Việt")] // as Vietnamese keyboards write it
    [InlineData("か\u3099", "が")]
    [InlineData("\u200Fعلي\u200E ", "علي")]
    [InlineData("Ann ❤\uFE0F", "Ann ❤\uFE0F")]
    public void ANameIsTheSameFromEveryKeyboard(string typed, string name)
    {
        var book = new CharacterStore(database);
        var made = book.Create("ann", new Role_Base_Info { Name = typed })!;
        Assert.Equal(name, made.Card.Name);
        Assert.All([typed, name, typed.ToUpperInvariant()], wanted => Assert.Same(made, book.Find(wanted)));
    }

    /// <summary>She would be the friend of people who have never heard of her: other realms know his number still, and others' games.</summary>
    [Fact]
    public void NobodyGetsTheNumberOfWhomAnOlderCopyDoesNotKnow()
    {
        foreach (int area in new[] { 0, 1 })
        {
            ulong[] numbers = [.. new[] { "before", "after" }.Select(copy =>
            {
                time.Passed += TimeSpan.FromMinutes(1);
                return new CharacterStore(new Database(Path.Combine(folder, copy + area)), "roles", area, time)
                    .Create("ann", new Role_Base_Info { Name = copy })!.Card.RoleId;
            })];
            Assert.True(numbers[0] < numbers[1]);
            Assert.All(numbers, number => Assert.Equal((ulong)area, number >> 28));
        }
    }

    [Fact]
    public void AFolderHasOneServer()
    {
        using (var world = new LocalWorld(folder))
            Assert.Equal(world.Login.Url, Assert.Throws<FolderTakenException>(() => new LocalWorld(folder)).Address);
        new LocalWorld(folder).Dispose();
    }

    /// <summary>Two games are started at once.</summary>
    [Fact]
    public async Task WhoComesWhileAWorldOpensHearsWhereItIs()
    {
        const string address = "http://127.0.0.1:1";
        var end = TestContext.Current.CancellationToken;
        using var first = File.Open(Path.Combine(folder, "server.lock"), FileMode.Create, FileAccess.Write, FileShare.None);
        var second = Task.Run(() => Assert.Throws<FolderTakenException>(() => new LocalWorld(folder)).Address, end);
        Assert.NotSame(second, await Task.WhenAny(second, Task.Delay(300, end)));
        File.WriteAllText(Path.Combine(folder, "server.url"), address);
        Assert.Equal(address, await second);
    }

    /// <summary>Other games find it once there is room.</summary>
    [Fact]
    public async Task AWorldBeginsOnAFullDisk()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Elsewhere no file is always full.");

        // The disk is full when the world has its folder: until then it waits for a record.
        string record = Path.Combine(Directory.CreateDirectory(Path.Combine(folder, "Willowmere", "roles")).FullName, "7001.json");
        Process.Start("mkfifo", record).WaitForExit();
        var beginning = Task.Run(() => new LocalWorld(folder));
        string sign = Path.Combine(folder, "server.url");
        using (File.Open(record, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
            File.CreateSymbolicLink(sign, "/dev/full");
        using var world = await beginning;
        File.Delete(sign);
        while (!File.Exists(sign))
            await Task.Delay(20, TestContext.Current.CancellationToken);
        Assert.Equal(world.Login.Url, Assert.Throws<FolderTakenException>(() => new LocalWorld(folder)).Address);
    }

    /// <summary>A friend's room asks which way down she has chosen, just when her own one adds to her record.</summary>
    [Fact]
    public void WhoeverLooksIntoARecordMeanwhileTakesNothingOutOfIt()
    {
        string[] others = [.. Enumerable.Range(0, 20).Select(static number => $"{number}")];
        for (int i = 0; i < 100_000; i++)
        {
            var chosen = new List<int>();
            var record = new SharedRecord { Account = "ann", Parts = { ["chosen"] = chosen } };
            Parallel.Invoke(
                () => record.Part<List<int>>("chosen"),
                () => Array.ForEach(others, other => record.Part<List<int>>(other)));
            Assert.Same(chosen, record.Part<List<int>>("chosen"));
        }
    }

    [Fact]
    public void ARecordKeepsWhatEachSubjectPutsThereAndWhatNobodyKnows()
    {
        database.Change("roles", "7001", static () => """
            {
                "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "meadow",
                "later": [1], "bag": { "coins": "?" }
            }
            """);
        var book = Reopen();
        var role = book.RolesOf("ann")[0];
        Assert.Equal(0, role.Part<Purse>("bag").Coins);
        role.Part<Purse>("bag").Coins = 5;
        role.Part<Purse>("bank").Coins = 6;
        book.Save(role);

        role = Reopen().RolesOf("ann")[0];
        Assert.Equal((5, 6), (role.Part<Purse>("bag").Coins, role.Part<Purse>("bank").Coins));
        Assert.Equal(["bag", "bag (damaged)", "bank", "later"], role.Parts.Keys.Order());
    }

    [Fact]
    public void AnAccountOpensWithItsPasswordOnly()
    {
        string[] names = ["ann", "../ann", "Ann/.", "Ännchen"];
        foreach (string name in names)
            Assert.Equal(name, new AccountStore(database).SignUp(name, "secret of " + name)?.Name);
        database.Save();
        Assert.Equal(names.Length, Kept.All(Records).Length);
        Assert.All(Kept.All(Records), static one => Assert.DoesNotContain("secret", one.Json));

        var book = new AccountStore(database);
        Assert.NotNull(book.LogIn("ann", "secret of ann"));
        Assert.Null(book.LogIn("ann", "secret of Ännchen"));
        Assert.Null(book.LogIn("anne", "secret of ann"));
        Assert.Equal("Ännchen", book.LogIn("a\u0308nnchen", "secret of A\u0308nnchen")?.Name);
        Assert.Null(book.SignUp("Ann", "another secret"));
        Assert.Null(book.SignUp("ann", "another secret"));

        database.Change("accounts", "ann", static () => "{");
        Assert.Null(book.LogIn("ann", "secret of ann"));
        Assert.Null(book.SignUp("ann", "another secret"));

        // Once, passwords were kept as they were typed.
        const string old = "cafe\u0301";
        byte[] salt = [7];
        book.Save(new Account { Name = "eve", Salt = salt, Hash = Rfc2898DeriveBytes.Pbkdf2(old, salt, 100_000, HashAlgorithmName.SHA256, outputLength: 32) });
        Assert.NotNull(book.LogIn("eve", old));
    }

    [Fact]
    public void APlatformsPlayersHaveNamesOfTheirOwn()
    {
        // Once they had none, and later any that they liked.
        var book = new AccountStore(database);
        book.SignUp("ann", "token of ann");
        book.SignUp("qv:dan", "token of dan");
        using var service = new LoginService(book, []);
        service.Start();
        const int refused = 1;
        const int mayChooseARealm = 40100;
        const string eve = "guest-85f5a43f91c797be95";
        Assert.Equal(0, Ask("SignUp", new { Account = "bob", Passwrd = "secret" }));
        Assert.Equal(4, Ask("SignUp", new { Account = "qv:eve", Passwrd = "secret" }));
        (string Name, string Token, int Result)[] logins =
        [
            ("ann", "token of ann", mayChooseARealm), ("dan", "token of dan", mayChooseARealm), ("dan", "another", refused),
            ("bob", "any", refused), (eve, "another", refused), (eve, "token of eve", mayChooseARealm), (eve, "token of eve", mayChooseARealm),
        ];
        Assert.All(logins, login => Assert.Equal(login.Result, Ask("Login", new { OpenId = login.Name, Platform = "qv", login.Token })));
        Assert.Equal(mayChooseARealm, Ask("Login", new { OpenId = "bob", Passwrd = "secret" }));
        database.Save();
        Assert.Equal(["accounts/ann", "accounts/bob", "accounts/qv%3Adan", "accounts/qv%3A" + eve], Kept.All(Records).Select(static one => one.Name).Order());

        int Ask(string what, object question) => CharacterStoreTests.Ask(service, what, question);
    }

    [Fact]
    public void WhoChoosesARealmGetsInThoughTheDiskIsFull()
    {
        var book = new AccountStore(database);
        book.SignUp("ann", "secret");
        Kept.Refuse(Records, true);
        using var realm = new Realm(database);
        realm.Start();
        using var service = new LoginService(book, [realm]);
        service.Start();
        Assert.Equal(0, Ask(service, "Login", new { OpenId = "ann", Passwrd = "secret", Partition = realm.Id }));
    }

    [Fact]
    public async Task WhoGuessesPasswordsKeepsNobodyElseWaiting()
    {
        var turns = new LoginThrottle(time);
        var (there, here) = (IPAddress.Parse("10.0.0.1"), IPAddress.Parse("10.0.0.2"));
        var order = new List<string>();
        using var begun = new CountdownEvent(2);
        using var goOn = new ManualResetEventSlim();
        using var end = new ManualResetEventSlim();

        // One place is taken until the end, so that the others follow each other in the other one.
        Task<bool>[] first = [Task.Run(() => turns.Try(there, "dan", () => Hold(end))), Task.Run(() => turns.Try(there, "ann", () => Hold(goOn)))];
        begun.Wait(TestContext.Current.CancellationToken);
        var guesses = Enumerable.Range(0, 40).Select(_ => Try(there, "ann")).ToArray();
        Task<bool>[] honest = [Try(there, "bob"), Try(here, "eve")];
        goOn.Set();
        Assert.All(await Task.WhenAll(honest), Assert.True);
        Assert.Equal(29, (await Task.WhenAll(guesses)).Count(static isHeard => isHeard));
        Assert.Equal(["eve", "bob", "ann"], order.Take(3));
        end.Set();
        await Task.WhenAll(first);

        Task<bool> Try(IPAddress from, string name) => turns.Try(from, name, () =>
        {
            order.Add(name);
            return name != "ann";
        });

        bool Hold(ManualResetEventSlim until)
        {
            begun.Signal();
            until.Wait();
            return false;
        }
    }

    [Fact]
    public void APassOpensOnceAndThenOnlyForWhoComesBack()
    {
        var tokens = new EntryTokens<string>(time);
        string pass = tokens.Issue("ann");
        Assert.False(tokens.Accept("bob", pass, isReconnect: false));
        Assert.False(tokens.Accept("ann", pass + "0", isReconnect: false));
        Assert.True(tokens.Accept("ann", pass, isReconnect: false));
        Assert.False(tokens.Accept("ann", pass, isReconnect: false));

        time.Passed += TimeSpan.FromDays(1);
        tokens.Disconnect("ann");
        time.Passed += TimeSpan.FromMinutes(4);
        Assert.True(tokens.Accept("ann", pass, isReconnect: true));
        tokens.Disconnect("ann");
        time.Passed += TimeSpan.FromMinutes(6);
        Assert.False(tokens.Accept("ann", pass, isReconnect: true));

        string late = tokens.Issue("ann");
        time.Passed += TimeSpan.FromMinutes(2);
        Assert.False(tokens.Accept("ann", late, isReconnect: false));

        // What she had asked before came late, and nobody waits for its answer any more.
        string first = tokens.Issue("ann");
        tokens.Issue("ann");
        Assert.True(tokens.Accept("ann", first, isReconnect: false));
        string latest = tokens.Issue("ann");
        tokens.Disconnect("ann");
        Assert.True(tokens.Accept("ann", first, isReconnect: true));
        Assert.True(tokens.Accept("ann", latest, isReconnect: false));
        Assert.False(tokens.Accept("ann", first, isReconnect: true));
        tokens.Revoke("ann");
        Assert.False(tokens.Accept("ann", latest, isReconnect: true));
    }

    [Fact]
    public void WhoCameFirstGetsTheNextFreePlace()
    {
        var tokens = new EntryTokens<string>(time);
        var line = new LoginQueue(tokens, time) { Capacity = 1 };
        Assert.Equal(0, line.Join("ann"));
        tokens.Issue("ann");
        line.Leave("ann");
        Assert.Equal([1, 2, 1, 0], new[] { "bob", "eve", "bob", "ann" }.Select(line.Join));

        tokens.Revoke("ann");
        Assert.Equal([1, 0], new[] { "eve", "bob" }.Select(line.Join));

        // Who only asks, and never says a password, doesn't join the line.
        tokens.Issue("ann");
        Assert.Equal([0, 1, 2], new[] { line.PositionOf("kim"), line.PositionOf("bob"), line.Join("eve") });
        tokens.Revoke("ann");

        // Bob has given up. The machine's clock has been put back meanwhile.
        time.Ahead = TimeSpan.FromHours(-2);
        time.Passed += TimeSpan.FromSeconds(31);
        Assert.Equal(0, line.Join("eve"));
    }

    [Fact]
    public void ThoseWhoMayComeInAndOnlyGoOnAskingKeepNobodyOut()
    {
        var tokens = new EntryTokens<string>(time);
        var line = new LoginQueue(tokens, time) { Capacity = 1 };
        tokens.Issue("ann");
        Assert.Equal([1, 2, 3, 4], new[] { "bob", "kim", "dan", "eve" }.Select(line.Join));
        tokens.Revoke("ann");
        foreach (int left in new[] { 3, 2, 0 })
        {
            Assert.Equal([0, left], new[] { line.PositionOf("bob"), line.PositionOf("eve") });
            time.Passed += TimeSpan.FromSeconds(10);
        }

        // There is room for one of them only, and the others go on waiting.
        tokens.Issue("eve");
        line.Leave("eve");
        Assert.Equal([2, 3], new[] { "kim", "dan" }.Select(line.Join));
    }

    static int Ask(LoginService service, string what, object question)
    {
        using var web = new HttpClient { Timeout = Headless.Patience };
        var request = new HttpRequestMessage(HttpMethod.Post, $"{service.Url}/login/{what}")
        {
            Content = new StringContent(JsonSerializer.Serialize(question)),
        };
        using var answer = web.Send(request, TestContext.Current.CancellationToken).Content.ReadAsStream();
        return JsonNode.Parse(answer)!["result_code"]!.GetValue<int>();
    }

    /// <summary>As after a restart.</summary>
    CharacterStore Reopen()
    {
        database.Save();
        return new CharacterStore(database, clock: time);
    }

    sealed class Purse
    {
        public int Coins { get; set; }
    }

    sealed class TestTime : TimeProvider
    {
        public TimeSpan Passed { get; set; }

        /// <summary>So much the hour is put forward.</summary>
        public TimeSpan Ahead { get; set; }

        public override DateTimeOffset GetUtcNow() => new DateTimeOffset(2026, 5, 1, 12, 0, 0, TimeSpan.Zero) + Passed + Ahead;

        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public override long GetTimestamp() => Passed.Ticks;
    }
}
