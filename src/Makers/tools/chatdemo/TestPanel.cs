/*
 * Runs the selected test against the chat service, and lists what was sent in one box and the
 * login responses in another. StartTest begins a new run and calls the chosen entry of the tests
 * list. Each login remembers its run, and its callback does nothing once another run has started,
 * which also ends a chain of logins. Such chains advance only in these callbacks, so they wait for
 * as long as a response is missing. Sent entries go through AddSent, which numbers them.
 */
using chat.client;
using Engine;
using Engine.Kit;

namespace Game;

/// <summary>
/// Load tests for the chat service, with many logins, invalid logins and many messages. Each request and response is numbered.
/// </summary>
public sealed partial class TestPanel : ChatDemoPanel
{
    const int Accounts = 30;

    /// <summary>The app id of the test accounts, which is also their token.</summary>
    const string TestAppId = "100001";

    const string Line = "<b>-------------------</b>";

    /// <summary>Logins with a description of what is wrong with them.</summary>
    static readonly (string Prompt, LoginReq Login)[] testLogins =
    [
        ("已发送测试用账号CSLogin消息。参数为正常参数。", LoginRequest("TestLogInOut")),
        (DescribeError("appid", "错误值"), LoginRequest("TestLogInOut", appId: TestAppId[1..])),
        (DescribeError("appid", "空字符串"), LoginRequest("TestLogInOut", appId: "")),
        (DescribeError("uid", "错误值"), LoginRequest("estLogInOut")),
        (DescribeError("uid", "空字符串"), LoginRequest("")),
        (DescribeError("token", "错误值"), LoginRequest("TestLogInOut", token: TestAppId[1..])),
        (DescribeError("token", "空字符串"), LoginRequest("TestLogInOut", token: "")),
    ];

    readonly List<(string Name, Action Start)> tests;
    Choice test = null!;
    UnconstrainedTextContainer sent = null!;
    UnconstrainedTextContainer received = null!;
    Field receiver = null!;
    Field count = null!;
    Field length = null!;
    Choice channelType = null!;
    Field channel = null!;
    int sendIndex;
    int receiveIndex;

    /// <summary>The number of tests started so far. Responses to earlier tests are ignored.</summary>
    int run;

    /// <summary>
    /// Filled in the constructor because the entries refer to instance methods, which a field
    /// initializer can't do.
    /// </summary>
    public TestPanel() => tests =
    [
        ("用户登录->异步批量CS登录", LogInAtOnce),
        ("用户登录->同步批量CS登录", () => LogInOneByOne(0)),
        ("向指定用户发送批量消息", () => SendBatch("已向指定用户发送信息。", SendToUser)),
        ("向指定频道发送批量消息", () => SendBatch("已向指定频道发送信息。", SendToChannel)),
        ("CS登陆测试", () => TestLogin(0)),
        ("自动发送消息测试", StartAutoSend),
    ];

    /// <summary>
    /// Restores the default input but leaves a running test alone: it goes on, and its numbering
    /// continues.
    /// </summary>
    public override void ClearContent()
    {
        test.Index = channelType.Index = 0;
        sent.CleanTexts();
        received.CleanTexts();
        (receiver.Text, count.Text, length.Text, channel.Text) = ("Tester", "20", "10", "");
    }

    protected override void OnWake()
    {
        test = AddChoice("Dropdown", [.. tests.Select(entry => entry.Name)], 400);
        AddButton("Start", StartTest);
        receiver = AddField("UidInputField", "Receiver");
        NextRow();
        count = AddField("CountInputField", "Count", 120);
        length = AddField("LengthInputField", "Length", 120);
        channelType = AddChoice("CnlTypeDropdown", ChannelTypes);
        channel = AddField("CnlCidInputField", "Channel");
        NextRow();
        sent = AddControl<UnconstrainedTextContainer>("SendOutput", 610, 450);
        received = AddControl<UnconstrainedTextContainer>("ReceiveOutput", 610, 450);
        // Comes last because it sets the fields, choices and outputs created above.
        ClearContent();
    }

    static string DescribeError(string part, string how) => $"已发送测试账号CSLogin消息。<color=#c03020>{part}</color>为{how}。";

    static LoginReq LoginRequest(string uid, string appId = TestAppId, string token = TestAppId) =>
        new() { Appid = appId, Token = token, Uid = uid };

    /// <summary>Starts the selected test, and stops the current one.</summary>
    void StartTest()
    {
        // Has to change before the test starts, since LogIn remembers the current value to
        // recognize late responses.
        run++;
        sendIndex = receiveIndex = 0;
        // Only a login response of the current run switches this on again, so a late response to
        // an earlier run can't resume the sending.
        isAutoSending = false;
        sent.CleanTexts();
        received.CleanTexts();
        tests[test.Index].Start();
    }

    void AddSent(string text) => sent.AddText($"<b>[{++sendIndex:0000}]:</b>{text}");

    /// <param name="next">Called after the response.</param>
    void LogIn(LoginReq login, string prompt, Action? next = null)
    {
        // The token is shown as asterisks, one for each character, so an empty token shows none.
        AddSent($"{prompt}\n<b>Appid:</b>{login.Appid}\t<b>Uid:</b>{login.Uid}\n<b>Token:</b>{new string('*', login.Token.Length)}\n");
        // A copy, because the lambda would otherwise read the field's latest value and never
        // notice that a newer run has started.
        int started = run;
        Client.AsyncLogin(Demo.Endpoint, login, response =>
        {
            if (started != run)
                return;
            received.AddText($"<b>[{++receiveIndex:0000}]:</b>{Line}\n已接收CSLogin消息\n"
                + $"<b>Appid:</b>{response.Appid}\t<b>Uid:</b>{response.Uid}\n<b>Status:</b>{response.Status}\n");
            next?.Invoke();
        });
    }

    /// <summary>Each login cancels the previous login, so only the last login is certain to get a response.</summary>
    void LogInAtOnce()
    {
        for (int i = 0; i < Accounts; i++)
            LogInAccount(i);
    }

    void LogInOneByOne(int account)
    {
        // Each response starts the next login, from Client00 to Client29. At 30 the chain ends.
        if (account < Accounts)
            LogInAccount(account, () => LogInOneByOne(account + 1));
    }

    void LogInAccount(int number, Action? next = null) => LogIn(LoginRequest($"Client{number:00}"), Line, next);

    void TestLogin(int index)
    {
        // Moves on to the next entry whatever the response's status is, since the invalid logins
        // are part of the test.
        if (index < testLogins.Length)
            LogIn(testLogins[index].Login, testLogins[index].Prompt, () => TestLogin(index + 1));
    }

    void SendBatch(string prompt, Func<string, bool> send)
    {
        // Both fields are parsed before anything is sent, so one bad number cancels the whole
        // batch.
        if (!int.TryParse(count.Text, out int messages) || !int.TryParse(length.Text, out int characters))
        {
            Log.Error($"\"{count.Text}\" or \"{length.Text}\" isn't a number");
            return;
        }
        // Sends the whole batch within this call, and nothing if the count is 0 or less. If the
        // length is 0 or less, send isn't called and each entry shows False.
        for (int i = 0; i < messages; i++)
            AddSent($"{Line}\n{prompt}\t<b>Res:</b>{characters > 0 && send(MakeText(characters, i))}\n");
    }

    bool SendToUser(string text) =>
        Client.Messages.SendPersonalMsgInfo(receiver.Text, text, areaId: 0, answered: null, extra: "", MsgType.KMsgTypeText);

    bool SendToChannel(string text) =>
        Client.Messages.SendChannelMsgInfo(ToType(channelType), channel.Text, text, answered: null, extra: "", MsgType.KMsgTypeText);

    /// <summary>Returns a unique text with a certain length, or a fixed text if the length is too short.</summary>
    static string MakeText(int length, int number)
    {
        const int GuidDigits = 8;
        const int MinNumberDigits = 5;
        // With length 20 and number 3, the first 8 digits of a GUID are followed by 3 padded to 12
        // digits, 000000000003. The smallest length for this is 13, which leaves 5 digits. A
        // number above 99999 would then make the text longer, as PadLeft doesn't cut.
        return length < GuidDigits + MinNumberDigits
            ? "This is a normal message."
            : Guid.NewGuid().ToString()[..GuidDigits] + number.ToString().PadLeft(length - GuidDigits, '0');
    }
}
