/*
 * Checks which events the login client raises for a given answer, and which state it keeps.
 * Respond gets the JSON to serve and an action that sends a request, and returns the raised events
 * with their arguments, joined by spaces, so a missing or repeated event fails the comparison.
 * Requests holds what was sent, as the path, a space and the JSON. Login is one shared instance,
 * so within a test each step starts from the state left by the steps before it, and their order
 * matters.
 */
using Engine;

namespace Game.Tests;

/// <summary>How the client handles responses of the login service, whatever they are.</summary>
public sealed class ServerManagerTests
{
    const string Lobbies = """ "Lobbies":[{"Id":1,"Ip":"127.0.0.1","Name":"l","Port":9001}] """;

    static ServerManager Login => ServerManager.Instance;

    /// <summary>
    /// The result code picks the event: 10 means a queue, 40100 a choice of server, 40014 a ban,
    /// and other nonzero codes a toast. A missing code counts as success if there is a lobby.
    /// </summary>
    [Fact]
    public void EachLoginResponse_RaisesItsEventOnce() => FreshClient.Run(static () =>
    {
        using var service = new CannedService();
        Check("""{"data":{"Token":"lt","Accountid":"7",""" + Lobbies + """},"result_code":0}""", "GameGetLobbyInfoSuccess");
        Assert.Equal(("127.0.0.1", 9001), Login.Session.Lobby);
        Assert.Equal(("lt", "7"), (Login.Session.Token, Login.Session.Accountid));
        Check("""{"DATA":{"LOBBIES":[{"IP":"::1","PORT":3}]}}""", "GameGetLobbyInfoSuccess");
        Assert.Equal(("::1", 3), Login.Session.Lobby);

        Check("""{"result_code":10}""", "GameEnterServerNeedQueue");
        Assert.True(Login.bIsEnterServerNeedQueue);
        Check("""{"result_code":40100}""", "GameGetLobbyInfoSuccess");
        Assert.True(Login.bNeedSelectServer);
        // The toast number is 10400000 plus the code without its sign: -40014 gives 10440014, and
        // 7 gives 10400007 below. The sign matters, since a positive 40014 is a ban.
        Check("""{"result_code":-40014}""", "GameMsg_ShowToast 10440014");
        Check("""{"result_code":7,"more":[]}""", "GameMsg_ShowToast 10400007");
        // The message is JSON inside a JSON string and is parsed on its own. The event carries
        // ErrorCode, then the key and the intvalue of the entry.
        Check("""{"result_code":40014,"result_message":"{\"ErrorCode\":5,\"Data\":[{\"key\":\"why\",\"intvalue\":3}]}"}""",
            "GameAccountIsBan 5 why 3");
        // A message that parses to null still reports the ban, just without arguments. A missing
        // or unparsable one counts as a failed connection, as the list below shows.
        Check("""{"result_code":40014,"result_message":"null"}""", "GameAccountIsBan");

        foreach (string invalidResponse in new[]
        {
            """{"result_code":40014}""", """{"result_code":40014,"result_message":"soon"}""",
            "{}", """{"data":{"Lobbies":[]}}""", """{"data":{"Lobbies":[null]}}""", """{"result_code":"x"}""", "[]",
        })
        {
            Check(invalidResponse, "GameNetNotconnect");
        }
        Assert.True(Login.bNeedSelectServer);

        void Check(string response, string events) => Assert.Equal(events, service.Respond(response, Login.GetJsonLobbyInfo));
    });

    [Fact]
    public void FailingService_IsReportedOnce() => FreshClient.Run(static () =>
    {
        using var service = new CannedService();
        foreach (string fault in new[] { "corrupt", "cut=1", "silent" })
        {
            service.Faults = Servers.Faults.Parse(fault);
            if (fault == "silent")
                Login.TimeOut = TimeSpan.FromSeconds(1);
            // Each fault spoils a response that would otherwise put the player in the queue, so
            // the flag checked at the end tells whether any of it was used.
            Assert.Equal("GameNetNotconnect", service.Respond("""{"result_code":10}""", Login.GetJsonLobbyInfo));
        }
        // From here on nothing answers at the address. The using statement disposes the service
        // again at the end, so Dispose has to allow a second call.
        service.Dispose();
        Assert.Equal("GameNetNotconnect", service.Respond("{}", Login.GetJsonLobbyInfo));
        foreach (string url in new[] { "", "login.example.org/login/Login", "file:///etc/passwd", "http://" })
        {
            Login.strLobbyURL = url;
            Assert.Equal("GameNetNotconnect", service.Respond("{}", Login.GetJsonLobbyInfo));
        }
        Assert.False(Login.bIsEnterServerNeedQueue);
    });

    [Fact]
    public void ResponsesToTwoLogins_AreKeptApart() => FreshClient.Run(static () =>
    {
        using var service = new CannedService();
        // There is no login to repeat yet, so this sends nothing. The count of two login requests
        // below would be three otherwise.
        Login.ReGetJsonLobbyInfo();
        service.Respond("""{"data":{"gameinfos":[{"name":"a","partition":5}]}}""", Login.GetJsonServerList);
        // Both requests are under way at once, and eventsDue makes Respond wait for both events.
        // They can arrive in either order, so they are sorted before the comparison.
        string events = service.Respond("""{"data":{""" + Lobbies + "}}", () =>
        {
            Login.GetJsonLobbyInfo();
            Login.ReGetJsonLobbyInfo();
        }, eventsDue: 2);
        Assert.Equal(["GameGetLobbyInfoSuccess", "GameReLoginLobbySuccess"], events.Split(' ').Order());
        Assert.False(Login.bIsReGetLobbyInfo);
        Assert.Equal(2, service.Requests.Count(request => request.StartsWith("/login/Login")));
        Assert.Contains("\"Partition\":5", service.Requests[^1] + service.Requests[^2]);

        // A failed repeat must not mark the next login as a repeat, which would raise
        // GameReLoginLobbySuccess instead.
        Assert.Equal("GameNetNotconnect", service.Respond("{}", Login.ReGetJsonLobbyInfo));
        Assert.Equal("GameGetLobbyInfoSuccess", service.Respond("""{"data":{""" + Lobbies + "}}", Login.GetJsonLobbyInfo));

        Login.bIsEnterServerNeedQueue = true;
        Assert.Equal("GameNetNotconnect", service.Respond("""{"result_code":0}""", Login.GetJsonQueuePing));
        // Rank decides whether the wait goes on, not WaitSec: rank 4 with 0 seconds keeps the
        // flag, while a missing rank with 1 second clears it.
        Assert.Equal("GameGetQueuePingRes", service.Respond("""{"data":{"WaitSec":0,"Rank":4}}""", Login.GetJsonQueuePing));
        Assert.Equal((true, 4), (Login.bIsEnterServerNeedQueue, Login.JsonQueuePingRes!.data!.Rank));
        Assert.Equal("GameGetQueuePingRes", service.Respond("""{"data":{"WaitSec":1}}""", Login.GetJsonQueuePing));
        Assert.False(Login.bIsEnterServerNeedQueue);
        Assert.EndsWith("\"Partition\":5}", service.Requests[^1]);
    });

    [Fact]
    public void CancelledLogin_RaisesNoEvent() => FreshClient.Run(static () =>
    {
        using var service = new CannedService();
        // The one response suits both requests, as it holds a lobby and a server list. A login
        // that survived the cancellation would therefore add its own event to the string.
        Assert.Equal("Game_Server_List_Initial_End", service.Respond("""{"data":{"gameinfos":[{"partition":5}],""" + Lobbies + "}}", () =>
        {
            Login.GetJsonLobbyInfo();
            // Makes sure that a request under way is cancelled, not one that hasn't been sent.
            Headless.AwaitOthers(() => service.Requests.Count == 1, static () => "the login hasn't reached the service");
            Login.CancelLogin();
            Login.GetJsonServerList();
        }));
    });

    [Fact]
    public void LoginRequest_DescribesPlayerAndDevice() => FreshClient.Run(static () =>
    {
        using var service = new CannedService();
        Login.SetLastUserNamePassword("Ännchen \"A\"", "secret");
        Login.InitJsonLoginInfo();
        service.Respond("""{"result_code":10}""", Login.GetJsonLobbyInfo);
        LanguageManager.Instance.CurLanguage = GameLanguage.german;
        // InitJsonLoginInfo isn't called again after the change of language, so the language must
        // be read for each request.
        service.Respond("""{"result_code":10}""", Login.GetJsonLobbyInfo);
        Assert.Contains("\"ClientLanguage\":\"de\"", LastRequest());

        // "96817" is a placeholder for the token and the password.
        string device = PlatformManager.Instance.GetDeviceId();
        Assert.StartsWith("""
            {"Platform":"pc","OpenId":"Ännchen \"A\"","Token":"96817","ClientId":"ID","Os":0,"ChannelId":0,
            "Account":"Ännchen \"A\"","Passwrd":"96817","Partition":0,"Subpartition":0,"ClientInfo":{"GameSvrId":"",
            """.ReplaceLineEndings(""), LastRequest());
        Assert.Contains($"\"RegChannel\":999,\"Age\":20,\"UserType\":\"UserType\",\"DeviceId\":\"{device}\"", LastRequest());
        Assert.DoesNotContain("null", LastRequest());
        service.Respond("{}", Login.GetJsonServerList);
        Assert.Equal("/login/GameList {\"version\":\"\"}", service.Requests[^1]);

        // An account is ignored if its channel isn't a number.
        Login.SetLoginInfo(new PlatformLoginData { openID = "me", token = "t", channelID = "x" });
        Assert.Equal("pc", Login.JsonLoginInfo!.Platform);
        Login.SetLoginInfo(new PlatformLoginData { openID = "me", token = "t", channelID = "12" });
        service.Respond("""{"result_code":10}""", Login.GetJsonLobbyInfo);
        Assert.StartsWith($$"""
            {"Platform":"qv","OpenId":"me","Token":"t","ClientId":"{{device}}","Os":0,"ChannelId":12,"Account":"","Passwrd":"",
            """.TrimEnd(), LastRequest());

        string LastRequest() => service.Requests[^1]["/login/Login ".Length..];
    });

    [Fact]
    public void InvalidServerList_ChangesNothing() => FreshClient.Run(static () =>
    {
        using var service = new CannedService();
        const string List = """
            {"result_code":3,"data":{"gameinfos":[
                {"name":"e","partition":5},{"name":"b","partition":2},{"name":"i","partition":9}]}}
            """;
        Assert.Equal("Game_Server_List_Initial_End", service.Respond(List, Login.GetJsonServerList));
        Assert.Equal([5, 2, 9], Login.ServerLst!.data.servers.Select(server => server.id));
        Assert.Equal([2, 5, 9], Login.GetServerListByZoneID(1)!.Select(server => server.id));
        Assert.Equal((1, "The Valley"), (Login.GetZoneLenth(), Login.GetZoneList()[0].zonename));

        // A realm that doesn't exist any more isn't chosen. Players without a last realm start with the first one in the list.
        Choose(9, expected: 9);
        // Realm 4 isn't in the list, so 9 stays chosen from the call above. With -1 the result is
        // 5, the first entry, and not 2, the lowest ID.
        Choose(4, expected: 9);
        Choose(-1, expected: 5);
        foreach (string invalidResponse in new[] { "{}", """{"data":{"gameinfos":[]}}""", """{"data":{"gameinfos":[null]}}""" })
            Assert.Equal("GameNetNotconnect", service.Respond(invalidResponse, Login.GetJsonServerList));
        Assert.Equal((3, 5, 5), (Login.ServerLst.data.servers.Count, Login.CurServer!.id, Login.iCurSelectServerID));

        static void Choose(int last, int expected)
        {
            Login.SetLastSelectServerId(last);
            Login.SetCurServerInfo();
            Assert.Equal(expected, Login.iCurSelectServerID);
        }
    });

    [Fact]
    public void DirectoryEntryForThisVersion_IsChosen() => FreshClient.Run(static () =>
    {
        using var service = new CannedService();
        Assert.Equal(["中国区", "加拿大区"], Login.GetPlatformQuarvDataList().Select(entry => entry.name));
        Assert.Equal("GameGetServerUrlSuccess", service.Respond("", () => Login.OnGetGameUrl([])));
        Assert.Empty(Login.GetPlatformQuarvDataList());

        // The last entry for version 1.11 is chosen, or else the first one without a version.
        Check(["", "1.11", "1.11"], chosen: 2);
        // 1.11.0 doesn't count as 1.11, so the entry without a version wins. If there is neither,
        // as in the next case, the first entry is used.
        Check(["1.11.0", ""], chosen: 1);
        Check(["2.0", "1.0"], chosen: 0);
        // A list address set by hand outlasts the directory, which then still supplies the login
        // address.
        Login.SetServerListUrl("http://kept/list");
        Check(["1.11"], chosen: 0, list: "http://kept/list");

        static void Check(string[] versions, int chosen, string? list = null)
        {
            // The index becomes the host, so the resulting address tells which entry was chosen.
            Login.OnGetGameUrl([.. versions.Select((version, i) =>
                new PlatformQuarvData { name = "", url = "http://" + i, customData = version })]);
            Assert.Equal($"http://{chosen}/login/Login", Login.strLobbyURL);
            Assert.Equal(list ?? $"http://{chosen}/login/GameList", Login.strServerListURL);
        }
    });

    [Fact]
    public void LoginPreferences_AreSavedWithoutThePassword() => FreshClient.Run(static () =>
    {
        Preferences.Set("LastUserName", "ann");
        Preferences.Set("LastPassword", "old secret");
        using var service = new CannedService();
        Assert.Equal("old secret", Login.GetLastPassword());
        Assert.Equal((false, "9999", 0), (Login.IsGuideWindowRecord("first"), Login.GetImgFaceShowTime(), Login.GetAgreeFwtk()));
        Login.SetLastUserNamePassword("ann", "secret");
        Login.SetGuideWindowRecord("first", "");
        Login.SetGameChannelName("Twitter");
        Login.InitGameChannel();
        Assert.Equal(["Twitter", "Google", "Guest"], Login.GetGameChannelNameList());
        Assert.Equal(("ann", "secret"), (Login.GetLastUserName(), Login.GetLastPassword()));
        Assert.True(Login.IsGuideWindowRecord("first"));
        Preferences.Finish();
        string file = File.ReadAllText(Path.Combine(Folders.Persistent, "preferences.json"));
        Assert.Contains("\"LastUserName\": \"ann\"", file);
        // Covers the old password as well, since "old secret" contains this word. Setting the new
        // one thus removes the old one from the file.
        Assert.DoesNotContain("secret", file);
    });

    [Fact]
    public void ShownVersion_IsTheSumOfProgramAndContentVersions() => FreshClient.Run(static () =>
    {
        // The versions are joined, not added: 1.11 and 5.8 give 1.11.5.8. A saved CurrAppVersion
        // takes the place of the first part.
        Assert.Equal("1.11.5.8", Login.GetLocalVersion());
        Preferences.Set("CurrAppVersion", "2.3");
        Assert.Equal("2.3.5.8", Login.GetLocalVersion());
    });
}
