/*
 * Checks what the stores for characters and accounts, the entry tokens and the login queue do
 * across restarts, damaged records, confusing names and passing time. xUnit creates a new instance
 * for each test, so each one has its own temporary folder, clock and database, and Dispose removes
 * the folder. Reopen stands for a restart: it saves the database and builds a new store on it.
 * Tests of whole logins start a LoginService and read the result code from its HTTP response. Time
 * moves only when a test changes the clock, so limits of minutes or days need no waiting.
 */
using System.Diagnostics;
using System.Net;
using System.Security.Cryptography;
using System.Text.Json;
using System.Text.Json.Nodes;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>Saved accounts and characters, and who can log in.</summary>
public sealed class CharacterStoreTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("players-").FullName;
    readonly TestTime time = new();
    readonly Database database;

    public CharacterStoreTests() => database = new Database(Records);

    /// <summary>
    /// The records have a subfolder of their own. Tests that start a whole LocalWorld use the
    /// parent folder and so stay apart from this database.
    /// </summary>
    string Records => Path.Combine(folder, "records");

    public void Dispose()
    {
        // The database is closed first, so that it doesn't use the folder any more when that is
        // deleted.
        database.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void Characters_AreSavedAsReadableRecords()
    {
        var store = new CharacterStore(database);
        foreach (string account in new[] { "ann", "bob" })
        {
            var created = store.Create(account, new Role_Base_Info { Name = "Role of " + account, ModId = 2 })!;
            // The position changes after Create, so the -50 that is expected after reopening shows
            // that Save stored the change.
            created.X = -50;
            store.Save(created);
        }
        // Names are unique across accounts: Ann can't take the name of Bob's character.
        Assert.Null(store.Create("ann", new Role_Base_Info { Name = "Role of bob" }));
        ulong ann = store.RolesOf("ann")[0].Card.RoleId;
        var reopened = Reopen();
        Assert.Contains("\"name\": \"Role of ann\"", SavedWorld.Read(Records, $"roles/{ann}"));
        var role = Assert.Single(reopened.RolesOf("ann"));
        Assert.Equal(("Role of ann", 2, -50), (role.Card.Name, role.Card.ModId, role.X));
        // Find ignores case and the space at the end, and returns the store's own object, not a
        // copy.
        Assert.Same(role, reopened.Find("role of Ann "));

        // Only the owner can delete a character. Saving it later doesn't bring it back.
        Assert.False(reopened.Delete("bob", ann));
        Assert.True(reopened.Delete("ann", ann));
        Assert.Empty(reopened.RolesOf("ann"));
        reopened.Save(role);
        Assert.Empty(Reopen().RolesOf("ann"));
    }

    [Fact]
    public void DamagedRecord_IsKeptAndItsIdStaysTaken()
    {
        var store = new CharacterStore(database, clock: time);
        ulong first = store.Create("ann", new Role_Base_Info { Name = "Ann" })!.Card.RoleId;
        foreach (string name in new[] { "Bob", "Eve", "Kim" })
            Assert.NotNull(store.Create("ann", new Role_Base_Info { Name = name }));
        // The ids are consecutive: Ann has first, Bob first + 1, Eve first + 2 and Kim first + 3.
        // Kim is the one deleted here.
        Assert.True(store.Delete("ann", first + 3));
        // Two kinds of damage: this text breaks off and isn't valid JSON, while the next one can
        // be parsed but has no card.
        database.Change("roles", $"{first}", static () => "{ \"account\": ");
        database.Change("roles", $"{first + 1}", static () => """{ "account": "ann", "card": null, "room": "meadow" }""");

        // The first two records are damaged, the fourth character was deleted.
        var reopened = Reopen();
        Assert.Equal("Eve", Assert.Single(reopened.RolesOf("ann")).Card.Name);
        database.Save();
        // The broken text moves to a separate group without any change, so it can still be
        // repaired by hand.
        Assert.Equal("{ \"account\": ", SavedWorld.Read(Records, $"roles (damaged)/{first}"));
        // Only Eve's record could be loaded, yet the new id is first + 4. Neither damaged nor
        // deleted characters give their ids back, but the name of the deleted Kim is free again.
        Assert.Equal(first + 4, reopened.Create("ann", new Role_Base_Info { Name = "Kim" })!.Card.RoleId);
    }

    [Fact]
    public void InvalidNames_AreRejected()
    {
        var store = new CharacterStore(database);
        // The space at the end is removed before the name is saved, so the loop below can test
        // "eve" and " Eve" as duplicates of "Eve".
        Assert.Equal("Eve", store.Create("eve", new Role_Base_Info { Name = "Eve " })!.Card.Name);
        // In order: empty, blank, with a line break, too long with 41 letters, three times a
        // variant of the existing "Eve". The last variant ends with an invisible Hangul filler.
        foreach (string name in new[] { "", " ", "Ann\nBob", new string('a', 41), "eve", " Eve", "Eve\u3164" })
            Assert.Null(store.Create("ann", new Role_Base_Info { Name = name }));

        // One account can't own more than 20 player characters.
        Assert.All(Enumerable.Range(0, 20), i => Assert.NotNull(store.Create("bob", new Role_Base_Info { Name = $"Bob {i}" })));
        Assert.Null(store.Create("bob", new Role_Base_Info { Name = "One too many" }));
    }

    /// <summary>
    /// The new names compete with Bill, Ian, 小红 and Zoë. Characters that look alike count as equal,
    /// so "Bi1l" and "BiIl" are both taken because of "Bill", but "Lan 2" is still different enough
    /// from "Ian". Scripts other than Latin are fine as long as a name doesn't mix letters that can
    /// be confused, as a Cyrillic first letter in "Anna" does.
    /// </summary>
    [Theory]
    [InlineData("小明 Tom", RoleCreationError.None)]
    [InlineData("Jürgen Groß", RoleCreationError.None)]
    [InlineData("Лена", RoleCreationError.None)]
    [InlineData("Lan 2", RoleCreationError.None)]
    [InlineData("\u0410nna", RoleCreationError.MixedLetters)] // the first letter is Cyrillic
    [InlineData("Bi1l", RoleCreationError.NameTaken)]
    [InlineData("BiIl", RoleCreationError.NameTaken)]
    [InlineData("The vi11age", RoleCreationError.NameOfVillager)] // a sender of system mail
    [InlineData("odo", RoleCreationError.NameOfVillager)]
    [InlineData("Zoe\u0308", RoleCreationError.NameTaken)] // with a separate accent
    [InlineData("Bi\u200Bll", RoleCreationError.NameTaken)] // this one and the next two contain an invisible character
    [InlineData("Bill\uFE0F", RoleCreationError.NameTaken)]
    [InlineData("Bill\U000E0061", RoleCreationError.NameTaken)]
    public void ConfusingNames_AreRejected(string name, RoleCreationError expected)
    {
        var store = new CharacterStore(database);
        foreach (string existing in new[] { "Bill", "Ian", "小红", "Zoë" })
            Assert.NotNull(store.Create("ann", new Role_Base_Info { Name = existing }));
        var card = new Role_Base_Info { Name = name };
        // The reason must be asked for before Create, because a successful Create makes the name
        // taken. Both have to agree: Create returns null exactly when there is a reason.
        Assert.Equal(expected, store.ReasonToReject("eve", card));
        Assert.Equal(expected == RoleCreationError.None, store.Create("eve", card) != null);
    }

    [Fact]
    public void NameWithoutAccents_FindsTheOnlyCharacterThatFits()
    {
        var store = new CharacterStore(database);
        foreach (string name in new[] { "Jörg", "Jose", "José" })
            Assert.NotNull(store.Create("ann", new Role_Base_Info { Name = name }));
        // "jorg" fits only Jörg. "Jose" is an exact match, so José doesn't make it ambiguous.
        // "Josè" matches nobody exactly and fits both Jose and José without accents, so the result
        // is null. "Jor" is only the start of a name, which isn't enough. With José as the only
        // friend, "Josè" becomes unambiguous.
        foreach (var (typed, found) in new[] { ("jorg", "Jörg"), ("Jose", "Jose"), ("Josè", null), ("Jor", null) })
            Assert.Equal(found, store.Find(typed)?.Card.Name);

        // Friends come first.
        Assert.Equal("José", CharacterStore.Find("Josè", [store.Find("José")!], store.All)?.Card.Name);
    }

    /// <summary>
    /// Separate accents are combined with their letter, for example "e" and U+0301 to "é", even if
    /// a keyboard sends two marks in an unusual order. Direction marks at the edges disappear. The
    /// selector after the heart stays, although the same character after "Bill" doesn't make a new
    /// name.
    /// </summary>
    [Theory]
    [InlineData("Rene\u0301e", "Renée")]
    [InlineData("Vi\u00EA\u0323t", "Việt")] // as typed on Vietnamese keyboards
    [InlineData("か\u3099", "が")]
    [InlineData("\u200Fعلي\u200E ", "علي")]
    [InlineData("Ann ❤\uFE0F", "Ann ❤\uFE0F")]
    public void Name_IsTheSameFromEveryKeyboard(string typed, string name)
    {
        var store = new CharacterStore(database);
        var role = store.Create("ann", new Role_Base_Info { Name = typed })!;
        Assert.Equal(name, role.Card.Name);
        // A player can be found by the text as typed, by the saved name and in upper case, and
        // each leads to the same object.
        Assert.All([typed, name, typed.ToUpperInvariant()], spelling => Assert.Same(role, store.Find(spelling)));
    }

    /// <summary>
    /// Characters that are newer than the backup are lost. Other realms and clients still remember their ids, for example as friends.
    /// </summary>
    [Fact]
    public void RestoredBackup_ReusesNoId()
    {
        foreach (int realmIndex in new[] { 0, 1 })
        {
            // Like a restored backup, the second database doesn't contain the first character.
            ulong[] ids = [.. new[] { "before", "after" }.Select(copy =>
            {
                // Both databases start empty, so the second store can't see from its records that
                // the first id was given out. The clock, a minute later, has to lead to a higher
                // id.
                time.Passed += TimeSpan.FromMinutes(1);
                return new CharacterStore(new Database(Path.Combine(folder, copy + realmIndex)), "roles", realmIndex, time)
                    .Create("ann", new Role_Base_Info { Name = copy })!.Card.RoleId;
            })];
            Assert.True(ids[0] < ids[1]);
            // The lower 28 bits are left for the number within the realm. Ids of realm 1 therefore
            // lie between 268,435,456 and 536,870,911, and those of realm 0 below them.
            Assert.All(ids, id => Assert.Equal((ulong)realmIndex, id >> 28)); // The upper bits name the realm.
        }
    }

    [Fact]
    public void SecondWorldInAFolder_GetsTheAddressOfTheFirst()
    {
        using (var world = new LocalWorld(folder))
            Assert.Equal(world.Login.Url, Assert.Throws<FolderTakenException>(() => new LocalWorld(folder)).Address);
        // Disposing the first world has released the folder, so this constructor doesn't throw.
        new LocalWorld(folder).Dispose();
    }

    /// <summary>Two games start at the same time.</summary>
    [Fact]
    public async Task SecondWorld_WaitsForTheAddressOfTheFirst()
    {
        const string address = "http://127.0.0.1:1";
        var end = TestContext.Current.CancellationToken;
        // The test plays the first game: it holds the lock exclusively but hasn't written its
        // address yet.
        using var first = File.Open(Path.Combine(folder, "server.lock"), FileMode.Create, FileAccess.Write, FileShare.None);
        // The constructor blocks while it waits for the address, so it runs on another thread.
        var second = Task.Run(() => Assert.Throws<FolderTakenException>(() => new LocalWorld(folder)).Address, end);
        // If the delay wins, the second world is still waiting after 300 ms instead of failing
        // without an address.
        Assert.NotSame(second, await Task.WhenAny(second, Task.Delay(300, end)));
        File.WriteAllText(Path.Combine(folder, "server.url"), address);
        Assert.Equal(address, await second);
    }

    [Fact]
    public void UnknownAndDamagedParts_StayInTheRecord()
    {
        // "later" is a part that no code here reads, and the coins in "bag" aren't a number.
        database.Change("roles", "7001", static () => """
            {
                "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "meadow",
                "later": [1], "bag": { "coins": "?" }
            }
            """);
        var store = Reopen();
        var role = store.RolesOf("ann")[0];
        // An unreadable part begins again with default values instead of making the whole
        // character unusable.
        Assert.Equal(0, role.Part<Purse>("bag").Coins);
        role.Part<Purse>("bag").Coins = 5;
        // "bank" isn't in the record. Part creates it on first use, and Save then includes it.
        role.Part<Purse>("bank").Coins = 6;
        store.Save(role);

        role = Reopen().RolesOf("ann")[0];
        Assert.Equal((5, 6), (role.Part<Purse>("bag").Coins, role.Part<Purse>("bank").Coins));
        // The old content of "bag" survives beside the new one, and the unknown part is written
        // back.
        Assert.Equal(["bag", "bag (damaged)", "bank", "later"], role.Parts.Keys.Order());
    }

    [Fact]
    public void Login_NeedsTheRightPassword()
    {
        // Two of these names would point to other folders if they were used as paths without
        // escaping.
        string[] names = ["ann", "../ann", "Ann/.", "Ännchen"];
        foreach (string name in names)
            Assert.Equal(name, new AccountStore(database).SignUp(name, "secret of " + name)?.Name);
        database.Save();
        // One record for each name shows that no account has overwritten another or ended up
        // outside the folder.
        Assert.Equal(names.Length, SavedWorld.All(Records).Length);
        // All the passwords start with "secret", so this word would reveal a password saved as
        // plain text.
        Assert.All(SavedWorld.All(Records), static record => Assert.DoesNotContain("secret", record.Json));

        var store = new AccountStore(database);
        Assert.NotNull(store.LogIn("ann", "secret of ann"));
        Assert.Null(store.LogIn("ann", "secret of Ännchen"));
        Assert.Null(store.LogIn("anne", "secret of ann"));
        // Name and password are typed here with a separate accent, while SignUp got the combined
        // "Ä". Both are normalized before they are compared. The case matters only in the
        // password.
        Assert.Equal("Ännchen", store.LogIn("a\u0308nnchen", "secret of A\u0308nnchen")?.Name);
        Assert.Null(store.SignUp("Ann", "another secret"));
        Assert.Null(store.SignUp("ann", "another secret"));

        // A damaged account can't log in, but its name stays taken. Otherwise a stranger could
        // sign up as Ann.
        database.Change("accounts", "ann", static () => "{");
        Assert.Null(store.LogIn("ann", "secret of ann"));
        Assert.Null(store.SignUp("ann", "another secret"));

        // Older accounts, whose passwords were saved without normalization, still work.
        const string old = "cafe\u0301";
        byte[] salt = [7];
        // The hash is made from "e" and a separate accent, exactly as typed. Normalizing would
        // turn them into "é" and give another hash, so LogIn must accept the unchanged text too.
        store.Save(new Account { Name = "eve", Salt = salt, Hash = Rfc2898DeriveBytes.Pbkdf2(old, salt, 100_000, HashAlgorithmName.SHA256, outputLength: 32) });
        Assert.NotNull(store.LogIn("eve", old));
    }

    [Fact]
    public void PlatformAccounts_HaveSeparateNames()
    {
        // Older platform accounts have no prefix "qv:" in their names. They still work.
        var store = new AccountStore(database);
        // Ann stands for an older platform account without the prefix, Dan for one that has it.
        store.SignUp("ann", "token of ann");
        store.SignUp("qv:dan", "token of dan");
        // There are no realms here, so a successful login ends with the choice of a realm and not
        // with 0.
        using var service = new LoginService(store, []);
        service.Start();
        const int rejected = 1;
        const int mayChooseARealm = 40100;
        const int invalidName = 4;
        const string eve = "guest-85f5a43f91c797be95"; // This name is derived from Eve's token.
        Assert.Equal(0, Request("SignUp", new { Account = "bob", Passwrd = "secret" }));
        // Nobody can sign up with a password under a name that has the platform's prefix.
        Assert.Equal(invalidName, Request("SignUp", new { Account = "qv:eve", Passwrd = "secret" }));
        (string Name, string Token, int Result)[] logins =
        [
            ("ann", "token of ann", mayChooseARealm), ("dan", "token of dan", mayChooseARealm), ("dan", "another", rejected),
            ("bob", "any", rejected), (eve, "another", rejected), (eve, "token of eve", mayChooseARealm), (eve, "token of eve", mayChooseARealm),
        ];
        // The order matters for Eve. A token that doesn't belong to her name is rejected even
        // before she has an account, the first right login creates the account, and the next one
        // finds it. Bob's account has a password, and a platform login with some token doesn't
        // open it.
        Assert.All(logins, login => Assert.Equal(login.Result, Request("Login", new { OpenId = login.Name, Platform = "qv", login.Token })));
        Assert.Equal(mayChooseARealm, Request("Login", new { OpenId = "bob", Passwrd = "secret" }));
        database.Save();
        // The rejected logins have left no records, and Dan has got no second account without the
        // prefix. The colon is escaped as %3A in record names.
        Assert.Equal(["accounts/ann", "accounts/bob", "accounts/qv%3Adan", "accounts/qv%3A" + eve], SavedWorld.All(Records).Select(static record => record.Name).Order());

        int Request(string path, object body) => CharacterStoreTests.Request(service, path, body);
    }

    [Fact]
    public void FullDisk_DoesNotPreventALogin()
    {
        var store = new AccountStore(database);
        store.SignUp("ann", "secret");
        // The account is created while there is still space. The realm and the login then have to
        // manage without writing.
        SavedWorld.SetDiskFull(Records, true);
        using var realm = new Realm(database);
        realm.Start();
        using var service = new LoginService(store, [realm]);
        service.Start();
        // The request names a realm, so 0 means that the player got all the way into it.
        Assert.Equal(0, Request(service, "Login", new { OpenId = "ann", Passwrd = "secret", Partition = realm.Id }));
    }

    [Fact]
    public void UsedToken_AllowsOnlyAReconnect()
    {
        var tokens = new EntryTokens<string>(time);
        string token = tokens.Issue("ann");
        Assert.False(tokens.Accept("bob", token, isReconnect: false));
        Assert.False(tokens.Accept("ann", token + "0", isReconnect: false));
        Assert.True(tokens.Accept("ann", token, isReconnect: false));
        // The failed attempts above haven't used up the token, but the accepted one has.
        Assert.False(tokens.Accept("ann", token, isReconnect: false));

        // A player can reconnect within five minutes, however long they were connected before.
        time.Passed += TimeSpan.FromDays(1);
        // The five minutes start at Disconnect, not at the first use: 4 minutes after it the token
        // works despite the day before, 6 minutes after it the token is refused.
        tokens.Disconnect("ann");
        time.Passed += TimeSpan.FromMinutes(4);
        Assert.True(tokens.Accept("ann", token, isReconnect: true));
        tokens.Disconnect("ann");
        time.Passed += TimeSpan.FromMinutes(6);
        Assert.False(tokens.Accept("ann", token, isReconnect: true));

        // A new token must be used within a minute.
        string late = tokens.Issue("ann");
        time.Passed += TimeSpan.FromMinutes(2);
        Assert.False(tokens.Accept("ann", late, isReconnect: false));

        // The response with the newer token was lost, so the client uses the older one.
        string first = tokens.Issue("ann");
        tokens.Issue("ann");
        Assert.True(tokens.Accept("ann", first, isReconnect: false));

        // An older token stays valid until a newer one is used.
        string latest = tokens.Issue("ann");
        // Now Ann has a used token and an unused one. The used one still allows a reconnect, until
        // the other is accepted in its place.
        tokens.Disconnect("ann");
        Assert.True(tokens.Accept("ann", first, isReconnect: true));
        Assert.True(tokens.Accept("ann", latest, isReconnect: false));
        Assert.False(tokens.Accept("ann", first, isReconnect: true));
        tokens.Revoke("ann");
        Assert.False(tokens.Accept("ann", latest, isReconnect: true));
    }

    [Fact]
    public void FirstInTheQueue_EntersFirst()
    {
        var tokens = new EntryTokens<string>(time);
        var queue = new LoginQueue(tokens, time) { Capacity = 1 };

        // The results are ranks in the queue. Players with the rank 0 can enter.
        Assert.Equal(0, queue.Join("ann"));
        // Ann's token occupies the only place in the realm until it is revoked.
        tokens.Issue("ann");
        // Bob asks twice and keeps his rank of 1, so asking again doesn't move him behind Eve. Ann
        // is already in and gets 0.
        Assert.Equal([1, 2, 1, 0], new[] { "bob", "eve", "bob", "ann" }.Select(queue.Join));

        // Ann leaves the realm.
        tokens.Revoke("ann");
        // Eve asks first after the place became free, but still has rank 1 because Bob is ahead of
        // her.
        Assert.Equal([1, 0], new[] { "eve", "bob" }.Select(queue.Join));

        // The rank of players who don't wait is 0, too. Asking for it doesn't put them into the queue.
        tokens.Issue("ann");
        // Eve's rank of 2 proves that Kim wasn't added: only Bob is ahead of her.
        Assert.Equal([0, 1, 2], new[] { queue.RankOf("kim"), queue.RankOf("bob"), queue.Join("eve") });
        tokens.Revoke("ann");

        // Bob has given up, and the system clock was set back meanwhile.
        time.Ahead = TimeSpan.FromHours(-2);
        // After 31 seconds without a call from Bob, his rank goes to Eve. The system time is now
        // almost two hours earlier, so the queue has to measure the wait with timestamps.
        time.Passed += TimeSpan.FromSeconds(31);
        Assert.Equal(0, queue.Join("eve"));
    }

    /// <summary>
    /// Property names of the body go into the JSON unchanged, so spellings such as "Passwrd" must
    /// stay as the service expects them. A response without "result_code" makes the test fail with
    /// an exception.
    /// </summary>
    static int Request(LoginService service, string path, object body)
    {
        using var web = new HttpClient { Timeout = Headless.Patience };
        var request = new HttpRequestMessage(HttpMethod.Post, $"{service.Url}/login/{path}")
        {
            Content = new StringContent(JsonSerializer.Serialize(body)),
        };
        using var response = web.Send(request, TestContext.Current.CancellationToken).Content.ReadAsStream();
        return JsonNode.Parse(response)!["result_code"]!.GetValue<int>();
    }

    /// <summary>Simulates a restart.</summary>
    CharacterStore Reopen()
    {
        // Saving first also lets tests read the files right after a restart. The database object
        // stays the same, only the store is new.
        database.Save();
        return new CharacterStore(database, clock: time);
    }

    /// <summary>
    /// A part that only these tests use. Text such as "?" can't be read as its number of coins.
    /// </summary>
    sealed class Purse
    {
        public int Coins { get; set; }
    }

    sealed class TestTime : TimeProvider
    {
        public TimeSpan Passed { get; set; }

        /// <summary>How far the system clock is ahead.</summary>
        public TimeSpan Ahead { get; set; }

        /// <summary>
        /// The system time follows both properties, while the timestamp below ignores Ahead. A test
        /// can so set the clock back without undoing the time that has passed.
        /// </summary>
        public override DateTimeOffset GetUtcNow() => new DateTimeOffset(2026, 5, 1, 12, 0, 0, TimeSpan.Zero) + Passed + Ahead;

        /// <summary>
        /// Must match the unit of GetTimestamp, or elapsed times come out wrong: 31 seconds are
        /// 310,000,000 ticks, divided by 10,000,000 per second.
        /// </summary>
        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public override long GetTimestamp() => Passed.Ticks;
    }
}
