using System.Net;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Nodes;

namespace Servers;

/// <summary>Where players log in and choose a realm: the first server that a client talks to.</summary>
public sealed class LoginService : JsonServer
{
    const int Done = 0;

    /// <summary>Refusals: clients have a text for each.</summary>
    const int WrongPassword = 1;
    const int NoSuchRealm = 2;
    const int NameTaken = 3;
    const int InvalidName = 4;
    const int TooMany = 5;
    const int NotSaved = 6;

    const int MustWait = 10;
    const int MustChoose = 40100;

    readonly AccountStore accounts;
    readonly IReadOnlyList<Realm> realms;

    /// <summary>To work out what a password gives keeps a processor busy, and is meant to.</summary>
    readonly LoginThrottle logIns = new(TimeProvider.System);
    readonly LoginThrottle signUps = new(TimeProvider.System);

    public LoginService(AccountStore accounts, IReadOnlyList<Realm> realms)
    {
        this.accounts = accounts;
        this.realms = realms;
        On("/login/GameList", _ => Result(Done, new
        {
            err_code = 0,
            gameinfos = realms.Select(realm => new { name = realm.Name, partition = realm.Id }),
        }));
        On("/login/Login", WithDiskErrors(LogIn));
        On("/login/SignUp", WithDiskErrors(SignUp));
        On("/login/QueuePing", QueueStatus);
        OnGet("/maskword/md5", () => new { version = "1", md5 = WordFilter.Sum });
        OnGet("/maskword/data", () => new { version = "1", md5 = WordFilter.Sum, data = WordFilter.Data });
    }

    /// <summary>Who can't get an account because the disk refuses it is told so, and not that nobody answers.</summary>
    static Func<JsonNode, IPAddress, Task<object>> WithDiskErrors(Func<JsonNode, IPAddress, Task<object>> answer) => async (request, from) =>
    {
        try
        {
            return await answer(request, from);
        }
        catch (IOException e)
        {
            Console.Error.WriteLine($"An account can't be kept: {e.Message}");
            return Result(NotSaved);
        }
    };

    async Task<object> SignUp(JsonNode request, IPAddress from)
    {
        var (name, password) = (NameRules.Tidy(Text(request, "Account")), Text(request, "Passwrd"));
        if (!AccountStore.IsValidName(name) || password.Length == 0)
            return Result(InvalidName);

        // Whom the answer hasn't reached asks again, and has the account already.
        int result = NameTaken;
        bool isHeard = await signUps.Try(from, name, () =>
        {
            if ((accounts.SignUp(name, password) ?? accounts.LogIn(name, password)) != null)
                result = Done;
            return result == Done;
        });
        return Result(isHeard ? result : TooMany);
    }

    async Task<object> LogIn(JsonNode request, IPAddress from)
    {
        Account? account = null;
        if (!await logIns.Try(from, Text(request, "OpenId"), () => (account = FindAccount(request)) != null))
            return Result(TooMany);
        if (account == null)
            return Result(WrongPassword);
        int chosen = Number(request, "Partition");
        if (chosen == 0)
            chosen = account.Realm;
        if (chosen == 0)
            return Result(MustChoose);
        if (Find(chosen) is not { } realm)
            return Result(NoSuchRealm);
        if (account.Realm != chosen)
            SaveRealm(account, chosen);
        if (realm.Queue.Join(account.Name) > 0)
            return Result(MustWait);
        realm.Queue.Leave(account.Name);
        return Result(Done, new
        {
            Token = realm.LobbyTokens.Issue(account.Name),
            Accountid = account.Name,
            Lobbies = new[] { new { realm.Id, Ip = "127.0.0.1", realm.Name, realm.Lobby.Port, Url = "" } },
            partition = realm.Id,
        });
    }

    /// <summary>So that the player needn't choose again.</summary>
    void SaveRealm(Account account, int realm)
    {
        account.Realm = realm;
        accounts.Save(account);
    }

    /// <summary>Who comes from a platform has its token in place of a password, and an account from the first time on.</summary>
    Account? FindAccount(JsonNode request)
    {
        const string Platform = "qv";
        string name = Text(request, "OpenId");
        if (Text(request, "Platform") != Platform)
            return accounts.LogIn(name, Text(request, "Passwrd"));
        string token = Text(request, "Token");
        if (!AccountStore.IsValidName(name) || token.Length == 0)
            return null;

        // Once, these accounts had names like all others.
        string own = AccountStore.PlatformName(name);
        return accounts.LogIn(own, token) ?? accounts.LogIn(name, token) ?? (IsIssued(name, token) ? accounts.SignUp(own, token) : null);
    }

    /// <summary>The platform makes the name of an account from its token: nobody can take it before its owner comes.</summary>
    static bool IsIssued(string name, string token) =>
        name == "guest-" + Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(token)))[..18];

    object QueueStatus(JsonNode request)
    {
        const int Over = 1;
        const int SecondsForEach = 10;
        string account = Text(request, "OpenId");

        // Who waits doesn't say whether he comes from a platform.
        string[] names = [account, AccountStore.PlatformName(account)];
        int chosen = Number(request, "Partition");
        if (Find(chosen == 0 ? names.Max(name => accounts.Find(name)?.Realm ?? 0) : chosen) is not { } realm)
            return Result(NoSuchRealm);
        int rank = names.Max(name => realm.Queue.PositionOf(accounts.Find(name)?.Name ?? name));
        return Result(Done, new { OpenId = account, WaitSec = rank == 0 ? Over : rank * SecondsForEach, Rank = rank });
    }

    Realm? Find(int id) => realms.FirstOrDefault(realm => realm.Id == id);

    static object Result(int code, object? data = null) => new { data, result_code = code, result_message = "" };

    static string Text(JsonNode request, string key) => request[key]?.GetValue<string>() ?? "";

    static int Number(JsonNode request, string key) => request[key]?.GetValue<int>() ?? 0;
}
