/*
 * Logs a user in to the chat service and out again, and shows what was sent and received. A login
 * takes three steps: SendMessageLogin registers the user id to get a token, LogIn sends the token
 * with the login request, and OnLogin shows the answer when it arrives. The two input fields keep
 * their text, as this panel doesn't override ClearContent.
 */
using chat.client;
using Engine.Kit;

namespace Game;

/// <summary>Logs in to the chat service, and out again.</summary>
public sealed class LogInOutPanel : ChatDemoPanel
{
    Field user = null!;
    Field extra = null!;
    Output sent = null!;
    Output received = null!;

    protected override void OnWake()
    {
        user = AddField("UserInputField", "User id");
        user.Text = "Tester";
        extra = AddField("ExtraInputField", "Extra data");
        extra.Text = "extra data";
        AddButton("Log in", SendMessageLogin);
        AddButton("Log out", Logout);
        NextRow();
        sent = AddControl<Output>("SendMessage", 600, OutputHeight);
        received = AddControl<Output>("ReceiveMessage", 600, OutputHeight);
    }

    void SendMessageLogin()
    {
        sent.Text = received.Text = "";
        // Kept in locals so that the login uses the endpoint and user id that the token was
        // requested for, even if the field is edited meanwhile.
        var (endpoint, uid) = (Demo.Endpoint, user.Text);
        TestServices.Register(endpoint, uid, token =>
        {
            if (Alive)
                LogIn(endpoint, uid, token);
        });
    }

    void LogIn(string endpoint, string uid, string token)
    {
        Demo.ClearContent();
        Client.AsyncLogin(endpoint, new LoginReq { Appid = ChatManager.appid, Token = token, Uid = uid, Extra = extra.Text }, OnLogin);
        sent.Text = "向 Chat Server 发送了 登录消息";
    }

    void OnLogin(LoginRsp answer) => received.Text =
        $"已接收 Chat Server 的 CSLogin 消息\n<b>Status: </b>{answer.Status}\n<b>Appid: </b>{answer.Appid}\n<b>Uid: </b>{answer.Uid}\n";

    void Logout()
    {
        received.Text = "";
        Demo.ClearContent();
        Client.Logout();
        sent.Text = "登出";
    }
}
