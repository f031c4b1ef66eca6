/*
 * Plays through what the game asks of its platform: login, server directory, notices, settings,
 * sharing, notifications and reports. Each test runs inside FreshClient.Run and describes the
 * platform in a LocalPlatform, which Open hands to PlatformManager before the game starts; Start
 * does both steps. Answers arrive while frames run, so the tests wait for them with
 * Headless.Until. What leaves the game is checked in the clipboard, the list of opened pages and
 * the files in the persistent folder.
 */
using System.Text;
using System.Text.Json.Nodes;
using Engine;
using Engine.Display;
using Engine.Ui;
using Play;

namespace Game.Tests;

/// <summary>The game with a <see cref="LocalPlatform"/> and the sample servers.</summary>
public sealed class LocalPlatformTests
{
    /// <summary>The id of the directory in which the game looks for its login service.</summary>
    const int Tree = 3;

    [Fact]
    public void ReturningGuest_HasTheSameCharacters() => FreshClient.Run(static () =>
    {
        var lines = new StringBuilder();
        // The lock lets several threads log at the same time, as a StringBuilder can't take
        // concurrent writes.
        Log.Written += (_, line) => { lock (lines) lines.AppendLine(line); };
        OZRIAPI.IsDebug = true;
        using var world = new TestWorld();

        // An empty address stands for the login service with which the game was started.
        Open(new LocalPlatform { Directory = { [Tree] = [new() { Name = "Valley" }, new() { Url = "" }] } });
        var player = new LoginDriver();
        Assert.Null(OZRIAPI.GetAuthResult());
        // An account without characters is led to the choice of a server. Once it has one, the
        // same login ends at "roles", as below.
        player.CallAndAwait("LogInWith('Guest')", "servers");
        Assert.Equal(PlatformManager.Instance.GetLoginInfo()!.openID, OZRIAPI.GetAuthResult()!.OpenId);
        Assert.Null(OZRIAPI.GetIDTokenResult().IdToken);
        player.CallAndAwait("ChooseServer(1)", "roles");
        player.Call("CreateRole({ name = 'Wren', mod_id = 2 })");
        Headless.Until(() => player.CharacterCount == 1);
        player.Call("LogOut()");
        player.CallAndAwait("LogInWith('Guest')", "roles");
        // The count is still 1 after logging out and in, so the guest got the same account again.
        Assert.Equal(1, player.CharacterCount);
        player.Call("LogOut()");

        string token = PlatformManager.Instance.GetLoginInfo()!.token!;
        string log = lines + File.ReadAllText(GLogFile.logFileUrl);
        // This shows that the login was logged at all; without it, an empty log would pass the
        // check for the token.
        Assert.Contains("LogIn", log, StringComparison.OrdinalIgnoreCase);
        Assert.DoesNotContain(token, log);

        // Quitting comes first because the report file is read right after it, without waiting.
        OZRIAPI.Adapter.GameQuit();
        Assert.Contains(PlatformReportEvent.APPFLYER_Login, File.ReadAllText(Path.Combine(Folders.Persistent, "Reports.txt")));

        // A wrong token is rejected, and other login channels aren't supported.
        Preferences.Set("GuestToken", "guessed");
        player.CallAndAwait("LogInWith('Guest')", "login");
        player.CallAndAwait("LogInWith('Google')", "login");
        Assert.NotEqual("", player.Message);

        // The next guest gets a new account.
        PlatformManager.Instance.ResetGuest();
        // The login ends at "servers" like the very first one, not at "roles", so the old
        // character doesn't belong to this account.
        player.CallAndAwait("LogInWith('Guest')", "servers");

        // Null means that the callback hasn't run yet, which a result code of 0 couldn't express.
        int? code = null;
        PlatformManager.Instance.Logout();
        PlatformManager.Instance.AutoLogin(result => code = result.retCode);
        Headless.Until(() => code != null);
        Assert.Equal((int)OZRIErrorCode.LOGIN_NO_CACHED_DATA, code);
    });

    [Fact]
    public void Directory_SelectsTheLoginServiceOfThisVersion() => FreshClient.Run(static () =>
    {
        Open(new LocalPlatform
        {
            Directory =
            {
                [Tree] =
                [
                    new() { Name = "Valley" },
                    new() { Url = "http://old", Version = "1.0" },
                    new() { Url = "http://new", Version = "1.11" },
                ],
                [Tree + 1] = [new() { Url = "http://test" }],
            },
        });
        Headless.Start();
        var results = new List<string>();
        // The entry with version 1.11 wins over the one with 1.0, and the path of the login is
        // added to its address.
        Headless.Until(() => ServerManager.Instance.strLobbyURL == "http://new/login/Login");
        // Valley has no address, so only two of the three entries are listed.
        Assert.Equal(["http://old", "http://new"], ServerManager.Instance.GetPlatformQuarvDataList().Select(entry => entry.url));

        // An unknown tree returns the previous addresses, and so does an invalid id. All requests also work after Dispose.
        PlatformManager.Instance.Dispose();
        // The order matters: tree 4 has one address where tree 3 had two, so the count of 1 for
        // "5" and "soon" shows that they repeat the answer for tree 4.
        foreach (string tree in new[] { "4", "5", "soon" })
        {
            PlatformManager.Instance.RequestQuarvInfo(tree, entries => results.Add($"{tree} {entries!.Count}"));
            Headless.Until(() => results.Count > 0 && results[^1] == tree + " 1");
        }
        // One more frame would reveal a request that is answered twice.
        Headless.Frame();
        Assert.Equal(3, results.Count);
    });

    [Fact]
    public void Notice_IsShownInTheCurrentLanguage() => FreshClient.Run(static () =>
    {
        var services = Start(LocalPlatform.Read());
        const int France = 250;
        Headless.Until(() => services.RegionCode == France && services.Country == "FR");
        Headless.Until(() => NoticeManager.Instance.m_bNoticeIsGet);
        var notice = Assert.Single(services.LoadNoticeData(NoticeType.commonNotice));
        // The notice carries only the text in the current language, so a change of language has to
        // fetch it anew.
        Assert.Equal("en", Assert.Single(notice.contentInfos!).langType);
        Headless.Until(() => NoticeTitle() == "Welcome to Willowmere");
        // The chat must be ready before the language changes, because the new notice is also
        // expected there as a system message.
        ChatManager.GetInstance().Init(7001, "Ann");
        LanguageManager.Instance.CurLanguage = GameLanguage.german;
        Headless.Until(() => NoticeTitle() == "Willkommen in Willowmere");
        // This doesn't wait, so the chat line must be there by the time the window shows the new
        // title.
        Assert.Contains(ChatManager.GetInstance().ChatMsgs.Values.SelectMany(static lines => lines),
            static line => line.SystemContent?.Extra == "Willkommen in Willowmere");

        static string NoticeTitle() =>
            ((LuaWindow)GRoot.Instance.GetChild("LoginWnd")!).ContentPane!.GetChild("notice.title")!.Text;
    });

    [Fact]
    public void PlatformSetting_HasTheTypeOfItsDefaultValue() => FreshClient.Run(static () =>
    {
        Start(new LocalPlatform { Settings = { ["on"] = "1", ["seats"] = "4" } });
        // The type of the last argument decides how the text is read: "1" becomes true beside
        // false, and "4" becomes 4 beside 0. The name "no" isn't set, so its default 7 comes back.
        Assert.Equal((true, 4, 7), (OZRIAPI.GetConfig("on", "", false), OZRIAPI.GetConfig("seats", "", 0), OZRIAPI.GetConfig("no", "", 7)));
    });

    [Fact]
    public void Birthday_DecidesWhetherThePlayerIsAnAdult() => FreshClient.Run(static () =>
    {
        var services = Start(new LocalPlatform());
        services.SetBirthday("2010-01-01");
        Headless.Until(() => services.GetComplianceResult() is { AdultStatus: (int)ComplianceAgeStatus.Minor });
        // February has no 30th day, so this is an invalid argument and not an age.
        services.SetBirthday("1990-02-30");
        Headless.Until(() => services.GetComplianceResult() is { RetCode: (int)OZRIErrorCode.INVALID_ARGUMENT });
        services.SetBirthday("1990-02-28");
        services.QueryUserStatus();
        // Waits for the event of the query, since the result could still be that of an earlier
        // request.
        Headless.Until(() => Headless.Events.Contains(GameMessage.OZRI_COMPLIANCE_QUERY_USER_STATUS));
        Assert.Equal((int)ComplianceAgeStatus.Adult, services.GetComplianceResult()!.AdultStatus);
    });

    [Fact]
    public void OnlyOwnPicturesAndWebPages_AreShared() => FreshClient.Run(static () =>
    {
        var pages = new List<string>();
        var services = Start(new LocalPlatform(), pages.Add);
        services.ShareLink("https://example.org", "Line");
        Assert.Equal("https://example.org", Screen.Window.Clipboard);
        string picture = Path.Combine(Folders.Persistent, "me.png");
        File.WriteAllText(picture, "a picture");
        services.ShareImg(typeof(GameApp).Assembly.Location, "Line"); // This isn't one of the game's pictures.
        services.ShareImg(picture, "Line");
        // The clipboard still holds the link until the picture is shared, and a link isn't an
        // existing file. Then it holds the path of the copy.
        Headless.Until(() => File.Exists(Screen.Window.Clipboard));
        // Exactly one file in the folder means that the assembly was not copied.
        Assert.Equal([Screen.Window.Clipboard], Directory.EnumerateFiles(Path.Combine(Folders.Persistent, "Shared")));
        // Only the web address may reach the browser; a local file, a script and a bare program
        // name are dropped.
        foreach (string page in new[] { "https://example.org/help", "file:///etc/passwd", "javascript:alert(1)", "xterm" })
            services.OpenWebView(page);
        Assert.Equal(["https://example.org/help"], pages);
    });

    [Fact]
    public void LocalNotification_IsShownInTheGame() => FreshClient.Run(static () =>
    {
        var services = Start(new LocalPlatform());
        var notifications = new List<string>();
        // The handler is added before the notification, or it could miss the result.
        OZRIResults.Push.Add(result => notifications.Add($"{result.MethodId} {result.Notification}"));
        services.AddLocalNotification(
            notificationId: 7, fireTime: 0, actionType: 0, actionParam: "", title: "The bread is done", content: "",
            androidTickerText: "", iosActionText: "", iosRepeatType: 0, channel: "game");
        // Each collected line starts with the number of its method, so this prefix picks out the
        // results for shown notifications.
        string shown = $"{(int)OZRIMethodID.OZRI_PUSH_NOTIFICATION_SHOW}";
        Headless.Until(() => notifications.Any(line => line.StartsWith(shown) && line.Contains("The bread is done")));
        // The window may not exist yet, so the pattern gives false instead of failing until it
        // opens.
        Headless.Until(() => GRoot.Instance.GetChild("NoteWnd") is LuaWindow note && note.ContentPane!.GetChild("text")!.Text == "The bread is done");
    });

    [Fact]
    public void Reports_ContainEventsAndErrorsUpToTheChosenLevel() => FreshClient.Run(static () =>
    {
        var services = Start(LocalPlatform.Read());
        Headless.Until(() => services.Country == "FR"); // The platform is ready.
        services.ReportEvent("built", ["what", "a \"hut\""]);
        // This error comes before a level is chosen and must be reported, unlike the next one,
        // which falls under CrashesOnly.
        Log.Error("A wall fell over");
        const int CrashesOnly = 0;
        const int UpToWarnings = 2;
        CrashReports.SetAutoReportLogLevel(CrashesOnly);
        Log.Error("Below the level");
        CrashReports.SetAutoReportLogLevel(UpToWarnings);
        Log.Warning("A wall leans");
        Log.Info("All is well");
        // The file is read right after quitting, so everything reported must have been written by
        // then.
        OZRIAPI.Adapter.GameQuit();
        string reports = File.ReadAllText(Path.Combine(Folders.Persistent, "Reports.txt"));
        // The test doesn't send "UI_updated" itself; the game does. The quotes around hut appear
        // escaped with backslashes in the file.
        foreach (string reported in new[] { "UI_updated", "a \\\"hut\\\"", "A wall fell over", "A wall leans" })
            Assert.Contains(reported, reports);
        foreach (string ignored in new[] { "Below the level", "All is well" })
            Assert.DoesNotContain(ignored, reports);
    });

    /// <summary>The notice for a required update opens the shop and quits the game.</summary>
    [Fact]
    public void Notices_MustBeReadBeforeTheLogin() => FreshClient.Run(static () =>
    {
        const string BeforeTheLogin = "2";
        const string RequiredUpdate = "3";
        var pages = new List<string>();
        var platform = new LocalPlatform { GameId = "5", Settings = { ["APP_SHOP_HOST"] = "shop.example.org" } };
        // The ids are in list order, so the changes by index below affect notices 7 and 8, and
        // only 1 and 2 remain to be shown.
        platform.Notices.AddRange(new[] { 7, 8, 1, 2 }.Select(id => Notice(id, BeforeTheLogin)));

        // The first notice is over, and the second one is for later.
        platform.Notices[0]["end_time"] = 1L;
        platform.Notices[1]["start_time"] = 99999999999;
        Open(platform, pages.Add);
        Headless.Start(new GameApp());
        // The notices appear one after the other: the second has to wait until the first is read.
        foreach (string title in new[] { "Notice 1", "Notice 2" })
        {
            Headless.Until(() => Title() == title);
            Read();
        }
        // No wait is needed here, because a notice that was read stops being touchable at once and
        // Window skips it.
        Assert.Null(Title());
        // The notice is added while the game runs, so it takes another request to find it.
        platform.Notices.Add(Notice(3, RequiredUpdate));
        PlatformManager.Instance.NoticeReport(noticeGroup: "", "en", region: 0, regionStr: "", partition: "", extraJson: "");
        Headless.Until(() => Title() == "Notice 3");
        Read();
        Headless.Until(() => pages.Count > 0);
        // The address is made of the host from the settings and the GameId.
        Assert.Equal(["https://shop.example.org/store/apps/details?id=5"], pages);
        Assert.False(GameLoop.Running);

        // The extra data is JSON inside a text, not a nested object. With two dollar signs only
        // double braces insert a value, so the single ones stay as they are.
        static JsonObject Notice(int id, string type) => new()
        {
            ["id"] = id,
            ["extra_data"] = $$"""{"notice_type":"{{type}}","notice_frequency":"1"}""",
            ["content_list"] = new JsonArray(new JsonObject { ["language"] = "en", ["title"] = $"Notice {id}", ["content"] = "Read!" }),
        };

        // Ignore a window that is fading out. It isn't touchable any more.
        static GComponent? Window() => Enumerable.Range(0, GRoot.Instance.ChildCount).Select(GRoot.Instance.GetChildAt).OfType<LuaWindow>()
            .LastOrDefault(window => window is { Name: "NoticeWnd", Touchable: true })?.ContentPane;

        static string? Title() => Window()?.GetChild("frame")!.Text;

        // Throws if no notice is open, so wait for its title first.
        static void Read() => ((GButton)Window()!.GetChild("read")!).FireClick();
    });

    /// <summary>Starts the game with its windows.</summary>
    static PlatformManager Start(LocalPlatform platform, Action<string>? browser = null)
    {
        // The platform must be set before the game starts and before Instance is used.
        Open(platform, browser);
        Headless.Start(new GameApp());
        return PlatformManager.Instance;
    }

    /// <summary>
    /// Sets a function rather than a platform, so nothing opens until PlatformManager calls it.
    /// Without a browser, opened pages are ignored.
    /// </summary>
    static void Open(LocalPlatform platform, Action<string>? browser = null) =>
        PlatformManager.Platform = () => platform.Open(page => browser?.Invoke(page.AbsoluteUri));
}
