using Engine;
using Engine.Ui;
using static Game.OZRIMethodID;

namespace Game.Tests;

/// <summary>Requests to the platform's library, and its results.</summary>
public sealed class PlatformLibraryTests
{
    [Fact]
    public void NumbersAndTexts_AreConverted()
    {
        var result = JsonSerializable.Read<OZRIPushResult>("""{"type":"12","ret_code":3.6,"ret":2.5,"ret_msg":null}""");
        Assert.Equal((12, 4, 2, 0, null), (result.Type, result.RetCode, result.ThirdCode, result.MethodId, result.RetMsg));
        result.Fill("""{"ret_msg":"once","ret_msg":"again","type":13}""");
        Assert.Equal("""{"type":13,"method_id":0,"ret_code":4,"ret_msg":"again","ret":2}""", result.ToString());

        foreach (string invalid in new[] { "", "null", "[]", "soon", """{"type":null}""", """{"type":"x"}""", """{"type":9e20}""" })
            Assert.Throws<FormatException>(() => JsonSerializable.Read<OZRIPushResult>(invalid));

        var info = JsonSerializable.Read<OZRIUpdateNewVersionInfo>("""{"version":"2"}""");
        Assert.Equal((-1, -1, "2"), (info.ActionType, info.NewVersionType, info.Version));

        var notices = JsonSerializable.Read<OZRINoticeResult>(
            """{"notice_list":[{"id":1},{"id":2,"content_list":[{"title":"a","picture_list":[{"url":"p"}]},{"title":"b"}]}]}""");
        Assert.Equal(["a", "b"], notices.NoticeInfoList![1].ContentList!.Select(content => content.Title));
        Assert.Equal("p", notices.NoticeInfoList[1].ContentList![0].PictureList![0].Url);

        // Existing lists aren't replaced.
        notices.Fill("""{"notice_list":[]}""");
        Assert.Equal(2, notices.NoticeInfoList.Count);
    }

    [Fact]
    public void Results_ArriveInOrderOnePerFrame() => FreshClient.Run(static () =>
    {
        var library = ScriptedAdapter.Install();
        Headless.Start();
        var received = new List<string>();
        Thread main = Thread.CurrentThread;
        OZRIResults.FriendBase.Add(_ => throw new InvalidOperationException("not for me"));
        OZRIResults.FriendBase.Add(result => received.Add($"{result.ThirdCode} {Thread.CurrentThread == main}"));
        OZRIResults.WebView.Add(result => received.Add($"page {result.MsgType}"));
        CrashReports.Add(static _ => throw new InvalidOperationException("nothing to say"));
        CrashReports.Add(static _ => "in the dungeon");

        for (int i = 1; i <= 3; i++)
            Assert.Equal("", library.SendResult(OZRI_FRIEND_SHARE, $$"""{"ret":{{i}}}"""));
        library.SendResult(OZRI_WEBVIEW_JS_CALL, """{"msg_type_":7}""");
        Assert.Equal("in the dungeon", library.SendResult(OZRI_ANALYTICS_CRASH_EXTRA_MESSAGE, "{}"));

        // Calls from web pages don't wait for the next frame.
        Assert.Equal(["page 7"], received);
        for (int i = 1; i <= 3; i++)
        {
            Frames(1);
            Assert.Equal($"{i} True", received[^1]);
            Assert.Equal(i + 1, received.Count);
        }

        // Invalid and unknown results are dropped, and the next one still arrives.
        library.SendResult(OZRI_WEBVIEW_JS_CALL, "soon");
        library.SendResult(OZRI_FRIEND_SHARE, "soon");
        library.SendResult(OZRI_AUTH_GET_AUTH_RESULT, "{}");
        const OZRIMethodID Unknown = (OZRIMethodID)126;
        library.SendResult(Unknown, "{}");
        library.SendResult(OZRI_FRIEND_SHARE, """{"ret":4}""");
        Frames(3);
        Assert.Equal("4 True", received[^1]);

        // Some platforms send texts, which consist of the number of the method and the result.
        OZRIMessageCenter.Instance.OnOZRIMessage(Convert.ToBase64String("201@&@{\"ret\":5}"u8));
        OZRIMessageCenter.Instance.OnWakeLogin("201@&@{\"ret\":6}@&@x");
        Frames(2);
        Assert.Equal(["5 True", "6 True"], received[^2..]);
    });

    [Fact]
    public void Login_EndsOnceAndAllowsTheNextOne() => FreshClient.Run(static () =>
    {
        const string Secret = "hush-hush";
        var lines = new List<string>();
        Log.Written += (_, line) => lines.Add(line);
        var library = ScriptedAdapter.Install();
        Headless.Start();

        // Each entry contains the name of the login, the result, the player's id and the channel.
        var received = new List<string>();
        LogIn("first");
        LogIn("second");
        library.SendResult(OZRI_AUTH_LOGIN, $$$"""
            {"method_id":102,"openid":"me","token":"{{{Secret}}}","channelid":3,"channel":"Guest","pf_key":"{{{Secret}}}",
            "channel_info":"{\"user\":{\"access_token\":\"{{{Secret}}}\"}}"}
            """);
        Frames(1);
        Assert.Equal([$"first {(int)OZRIErrorCode.SUCCESS} me 3"], received);
        Assert.Equal((Secret, true), (PlatformManager.Instance.GetLoginInfo()!.token, OzriLoginModule.Instance.UserLogined));

        // The library doesn't respond.
        LogIn("third");
        Headless.Frame(OzriLoginModule.Instance.TimeOut);
        Frames(1);
        Assert.Equal($"third {(int)OZRIErrorCode.TIMEOUT}  0", received[1]);

        // The library fails.
        library.FailingOperations.Add("Login");
        LogIn("fourth");
        Frames(2);
        Assert.Equal($"fourth {(int)OZRIErrorCode.SYSTEM_ERROR}  0", received[^1]);

        OZRIAPI.Adapter.Login("OZRI", "", $$"""{"type":"login","account":"ann","password":"{{Secret}}"}""");
        OZRIAPI.Adapter.ResetPassword(1, "ann", Secret, Secret, 1, Secret, "", "{}");
        OZRIAPI.Adapter.OpenUrl($"https://ann:{Secret}@example.org/page?ticket={Secret}", OZRIWebViewOrientation.Auto, false, false, false, "");
        OZRIAPI.Adapter.UpdateConfig("key", Secret, "OZRI");
        Assert.Contains(lines, line => line.Contains("\"openid\":\"me\""));
        Assert.Contains(lines, line => line.Contains("https://example.org/page"));
        Assert.DoesNotContain(lines, line => line.Contains(Secret));

        void LogIn(string name) => PlatformManager.Instance.Login(
            PlatformChannel.Guest, result => received.Add($"{name} {result.retCode} {result.openID} {result.channelID}"));
    });

    [Fact]
    public void GuestLoginWithoutResponse_ShowsAMessageAndCanBeRepeated() => FreshClient.Run(static () =>
    {
        var library = ScriptedAdapter.Install();
        Headless.Start(new GameApp());
        Headless.Until(static () => GRoot.Instance.GetChild("LoginWnd") is LuaWindow { ContentPane: not null });
        var window = ((LuaWindow)GRoot.Instance.GetChild("LoginWnd")!).ContentPane!;
        var guest = (GButton)window.GetChild("guest")!;
        for (int attempt = 1; attempt <= 2; attempt++)
        {
            guest.FireClick();
            Headless.Until(() => !guest.Enabled && library.Calls.Count(static call => call.StartsWith("Login(")) == attempt);
            Headless.Frame(30);
            Headless.Until(() => guest.Enabled);
            Assert.Equal(LoginDriver.Text("login.no_answer"), window.GetChild("message")!.Text);
        }
    });

    [Fact]
    public void MissingLibrary_ReturnsHarmlessResults() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var adapter = GuardedAdapter.Wrap(null);
        foreach (var operation in typeof(IOzriAdapter).GetMethods())
        {
            object?[] arguments = [.. operation.GetParameters().Select(parameter =>
                parameter.ParameterType.IsValueType ? Activator.CreateInstance(parameter.ParameterType) : null)];
            object? result = operation.Invoke(adapter, arguments);
            Assert.Contains(result, new object?[] { null, false, "", -1 });
            Assert.Contains(operation.Name, Assert.Single(Headless.Errors));
        }
    });

    [Fact]
    public void AccountRequests_HaveTheLibrarysFormat() => FreshClient.Run(static () =>
    {
        var library = ScriptedAdapter.Install();
        Headless.Start();
        var profile = new AccountProfile { BirthdayMonth = 13 };
        Check(() => OZRIAPI.LoginWithPassword("OZRI", "a@b.org", "pw", "", "all"),
            """Login(OZRI, all, {"type":"login","account":"a@b.org","password":"pw","accountType":1,"phoneAreaCode":""})""");
        Check(() => OZRIAPI.LoginWithVerifyCode("OZRI", "123", "", "code", "49", "all"),
            """Login(OZRI, all, {"type":"loginWithCode","account":"123","password":"","verifyCode":"code","accountType":2,"phoneAreaCode":"49"})""");
        Check(() => OZRIAPI.Register("a@b.org", "pw", "code", "49", new AccountProfile(), "{}"),
            """Register(a@b.org, pw, 1, code, 49, {"birthday_":"1970-01-01","is_receive_email_":0}, {})""");
        Check(() => OZRIAPI.ModifyProfile(profile), """ModifyProfile({"birthday_":"","is_receive_email_":0})""");
        Check(() => OZRIAPI.ResetPasswordWithVerifyCode("123", "code", "49", "new", "{}"), "ResetPassword(1, 123, new, , 2, code, 49, {})");
        Check(() => OZRIAPI.ResetPasswordWithOldPassword("123", "old", "49", "new", "{}"), "ResetPassword(2, 123, new, old, 2, , 49, {})");
        Check(() => OZRIAPI.ModifyAccountWithVerifyCode("123", "code", "49", "a@b.org", "other", "", "{}"),
            "ModifyAccount(1, 123, , 2, code, a@b.org, other, 1, 49, , {})");
        Check(() => OZRIAPI.ModifyAccountWithPassword("123", "49", "pw", "a@b.org", "other", "", "{}"),
            "ModifyAccount(2, 123, pw, 2, , a@b.org, other, 1, 49, , {})");
        Check(() => OZRIAPI.ModifyAccountWithLoginState("49", "a@b.org", "other", "", "{}"),
            "ModifyAccount(3, , , 0, , a@b.org, other, 1, 49, , {})");
        Check(() => OZRIAPI.QueryCanBind(3, 1, "123", "49", "{}"), "QueryCanBind(3, 2, 1, 123, 49, {})");
        Check(() => OZRIAPI.RequestVerifyCode("a@b.org", VerifyCodeType.Login, "", "{}"), "RequestVerifyCode(a@b.org, 2, 1, , {})");
        Check(() => OZRIAPI.QueryRegisterStatus("123", "49", "{}"), "QueryRegisterStatus(123, 2, 49, {})");
        Check(() => OZRIAPI.QueryVerifyCodeStatus("123", "code", VerifyCodeType.ModifyAccount, "49", "{}"),
            "QueryVerifyCodeStatus(123, 2, code, 3, 49, {})");
        Check(() => OZRIAPI.QueryIsReceiveEmail("a@b.org", "", "{}"), "QueryIsReceiveEmail(a@b.org, 1, , {})");
        Assert.Throws<ArgumentOutOfRangeException>(() => OZRIAPI.GetBirthdayString(2001, 2, 29));

        Assert.Null(OZRIMessageCenter.GetWakeUpLoginRet());
        library.SendResult(OZRI_AUTH_WAKEUP, """{"openid":"me"}""");
        Assert.Equal("me", OZRIMessageCenter.GetWakeUpLoginRet()!.OpenId);
        OZRIMessageCenter.ClearWakeUpLoginRet();
        Assert.Null(OZRIMessageCenter.GetWakeUpLoginRet());

        void Check(Action call, string expected)
        {
            call();
            Assert.Equal(expected, library.Calls[^1]);
        }
    });

    [Fact]
    public void Notices_AreSortedByType() => FreshClient.Run(static () =>
    {
        var library = ScriptedAdapter.Install();
        Headless.Start();
        Assert.All(typeof(BasePlatform).GetProperties().Select(property => property.GetValue(PlatformManager.Instance.PlatformInst))
            .OfType<IPlatformModule>(), module => Assert.True(module.IsRealModule()));

        // The expected texts contain the ids of ordinary notices, of those before the login, and of required updates.
        string[] types = ["1", "3", "2", "3", "4"];
        var notices = types.Select((type, id) => $$$"""{"id":{{{id}}},"extra_data":"{\"notice_type\":\"{{{type}}}\"}"}""");
        SendNotices([.. notices, """{"id":9,"extra_data":"{broken"}""", """{"id":10}"""], "0 | 2 | 1 3");
        SendNotices(["""{"id":1,"extra_data":"{\"notice_type\":2,\"notice_seq\":7,\"notice_group\":null}"}"""], " | 1 | ");
        Assert.Equal("7", PlatformManager.Instance.LoadNoticeData(NoticeType.patFaceNotice)[0].extraInfo!.notice_seq);
        SendNotices([], " |  | ");
        Assert.Empty(PlatformManager.Instance.LoadNoticeData((NoticeType)3));

        void SendNotices(string[] notices, string expected)
        {
            int eventsBefore = Headless.Events.Count(name => name == GameMessage.KELB_NOTICEDATA_BACK);
            library.SendResult(OZRI_NOTICE_REQUEST_DATA, $$"""{"notice_list":[{{string.Join(',', notices)}}]}""");
            Frames(3);
            Assert.Equal(expected, string.Join(" | ", Enum.GetValues<NoticeType>().Select(type =>
                string.Join(' ', PlatformManager.Instance.LoadNoticeData(type).Select(notice => notice.noticeId)))));
            Assert.Equal(eventsBefore + 1, Headless.Events.Count(name => name == GameMessage.KELB_NOTICEDATA_BACK));
        }
    });

    /// <summary>This also works in the lobby, where players are most likely to need help.</summary>
    [Fact]
    public void CustomerService_GetsThePlayersName() => FreshClient.Run(static () =>
    {
        var library = ScriptedAdapter.Install();
        Headless.Start();
        RoleManager.Instance.SetRoleNickName("Ann");
        PlatformManager.Instance.LaunchCustomUI();
        Assert.Contains("\"Ann\"", library.Calls[^1]);
    });

    [Fact]
    public void ComplianceResult_IsExplained() => FreshClient.Run(static () =>
    {
        var deniedByParents = new OZRIComplianceResult
        {
            AdultStatus = (int)ComplianceAgeStatus.Minor,
            ParentCertificateStatus = (int)ComplianceParentCertificateStatus.Deny,
            CertificateType = 3, // By e-mail.

            // The parents can decide again in a day, an hour, a minute and five seconds.
            TS = "1000",
            ParentCertificateStatusExpiration = $"{1000 + 86400 + 3600 + 60 + 5}",
        };
        Assert.StartsWith("需要让玩家选择国家", OzriComplianceModule.ExplainStatus(deniedByParents));
        const string France = "250";
        OzriComplianceModule.QueryRegion = France;
        Assert.Contains("1天1小时1分", OzriComplianceModule.ExplainStatus(deniedByParents));
        deniedByParents.ParentCertificateStatusExpiration = "soon";
        Assert.Contains("已经过了冷却期", OzriComplianceModule.ExplainStatus(deniedByParents));
    });

    static void Frames(int count)
    {
        for (int i = 0; i < count; i++)
            Headless.Frame();
    }
}
