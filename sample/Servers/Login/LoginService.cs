using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Nodes;

namespace Servers;

/// <summary>The first server that clients contact. Players log in here and choose a realm.</summary>
public sealed class LoginService : JsonServer
{
    const int Success = 0;

    // Clients have a text for each of these errors.
    const int WrongPassword = 1;
    const int NoSuchRealm = 2;
    const int NameTaken = 3;
    const int InvalidName = 4;
    const int NotSaved = 6;

    const int MustWait = 10;
    const int MustChooseRealm = 40100;

    readonly AccountStore accounts;
    readonly IReadOnlyList<Realm> realms;

    public LoginService(AccountStore accounts, IReadOnlyList<Realm> realms)
    {
        this.accounts = accounts;
        this.realms = realms;
        On("/login/GameList", _ => Result(Success, new
        {
            err_code = 0,
            gameinfos = realms.Select(realm => new { name = realm.Name, partition = realm.Id }),
        }));
        On("/login/Login", LogIn);
        On("/login/SignUp", SignUp);
        On("/login/QueuePing", request => accounts.Database.Run(() => QueueStatus(request)));
        OnGet("/maskword/md5", () => new { version = "1", md5 = WordFilter.DataHash });
        OnGet("/maskword/data", () => new { version = "1", md5 = WordFilter.DataHash, data = WordFilter.Data });
    }

    object SignUp(JsonNode request)
    {
        var (name, password) = (NameRules.Tidy(Text(request, "Account")), Text(request, "Passwrd"));
        if (!AccountStore.IsValidName(name) || password.Length == 0)
            return Result(InvalidName);

        // After a lost response or a failed save, the client repeats the request. The account exists then, so its password is checked.
        return Result((accounts.SignUp(name, password) ?? accounts.LogIn(name, password)) == null ? NameTaken
            : accounts.Database.Save() ? Success : NotSaved);
    }

    object LogIn(JsonNode request) =>
        FindAccount(request) is { } account ? accounts.Database.Run(() => Enter(account, Number(request, "Partition"))) : Result(WrongPassword);

    object Enter(Account account, int realmId)
    {
        // Players can choose again until they have a character, for example to join a friend in another realm.
        if (realmId == 0 && Find(account.Realm)?.Players.RolesOf(account.Name).Count > 0)
            realmId = account.Realm;
        if (realmId == 0)
            return Result(MustChooseRealm);
        if (Find(realmId) is not { } realm)
            return Result(NoSuchRealm);
        if (account.Realm != realmId)
        {
            account.Realm = realmId;
            accounts.Save(account);
        }
        return realm.Queue.Join(account.Name) > 0 ? Result(MustWait) : Result(Success, new
        {
            Token = realm.LobbyTokens.Issue(account.Name),
            Accountid = account.Name,
            Lobbies = new[] { new { realm.Id, Ip = "127.0.0.1", realm.Name, realm.Lobby.Port, Url = "" } },
            partition = realm.Id,
        });
    }

    /// <summary>Players who come through a platform have its token instead of a password. Their account is created at the first login.</summary>
    Account? FindAccount(JsonNode request)
    {
        const string Platform = "qv";
        string name = Text(request, "OpenId");
        if (Text(request, "Platform") != Platform)
            return accounts.LogIn(name, Text(request, "Passwrd"));
        string token = Text(request, "Token");
        if (!AccountStore.IsValidName(name) || token.Length == 0)
            return null;

        // The names of old platform accounts don't have the platform's prefix.
        string platformName = AccountStore.PlatformName(name);
        return accounts.LogIn(platformName, token) ?? accounts.LogIn(name, token)
            ?? (IsIssued(name, token) ? accounts.SignUp(platformName, token) : null);
    }

    /// <summary>The platform derives the name from the token, so nobody else can take it before the player's first login.</summary>
    static bool IsIssued(string name, string token) =>
        name == "guest-" + Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(token)))[..18];

    object QueueStatus(JsonNode request)
    {
        const int WaitIsOver = 1;
        const int SecondsPerPlayer = 10;
        string account = Text(request, "OpenId");

        // The request doesn't say whether the player came through a platform.
        string[] names = [account, AccountStore.PlatformName(account)];
        int realmId = Number(request, "Partition");
        if (Find(realmId == 0 ? names.Max(name => accounts.Find(name)?.Realm ?? 0) : realmId) is not { } realm)
            return Result(NoSuchRealm);
        int rank = names.Max(name => realm.Queue.RankOf(accounts.Find(name)?.Name ?? name));
        return Result(Success, new { OpenId = account, WaitSec = rank == 0 ? WaitIsOver : rank * SecondsPerPlayer, Rank = rank });
    }

    Realm? Find(int id) => realms.FirstOrDefault(realm => realm.Id == id);

    static object Result(int code, object? data = null) => new { data, result_code = code, result_message = "" };

    static string Text(JsonNode request, string key) => request[key]?.GetValue<string>() ?? "";

    static int Number(JsonNode request, string key) => request[key]?.GetValue<int>() ?? 0;
}
