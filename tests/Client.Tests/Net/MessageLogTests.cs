/*
 * Sends serialized messages through NetStreamLogger and reads the text files that result. One file
 * collects all messages, another one only the moves, because a log for Client_Role_Move was added.
 * The logger gets just an id, a name and bytes, so it has to find the message's type again before
 * it can write the fields.
 */
using Engine;
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

public sealed class MessageLogTests
{
    [Theory]
    [InlineData("Client_Role_Move", "ClientRoleMove")]
    [InlineData("Server_Enter_Room_Rsp", "ServerEnterRoomRsp")]
    [InlineData("GL_CreateTeam", "GlCreateTeam")]
    public void MessageName_BecomesItsId(string name, string id) =>
        Assert.Equal(id, NL_NMsg<Client_Role_Move>.ProtoName2Enum(name));

    [Fact]
    public void LoggedMessages_AreInTheirFiles() => FreshClient.Run(static () =>
    {
        // Logging is switched on and the log for moves is added before the app starts and the
        // first message comes.
        NetworkLog.Enabled = true;
        NetworkLog.Instance.logInstance.Add(new NL_NMsg<Client_Role_Move>());
        Headless.Start(new GameApp());
        Send(new Client_Role_Move { X = 100 });
        Send(new Client_Role_Move { X = 400, Y = 400 });
        Send(new Client_Login_Req { Account = "wren", Passwd = "se\"cret" });

        // Messages from scripts have their id as their name.
        var fromScript = new Client_Login_Req { Account = "key" };
        Singleton<NetStreamLogger>.Instance.Log((int)ClientMessageID.ClientLoginReq, "1", 0, fromScript.ToByteArray());

        // The character has moved by 3 m in one direction and by 4 m in the other, so by 5 m in all.
        Assert.Equal(5, Singleton<NL_Client_Role_Move>.Instance.Distance, 1e-4);

        string[] all = Read("AllNetworkMsg");
        Assert.Equal(4, all.Length);
        Assert.EndsWith("""-[Client_Role_Move]:{ "x": 400, "y": 400 }""", all[1]);
        // The password is masked, and its quotation mark doesn't disturb the line. An empty
        // password, as in the next line, isn't written at all.
        Assert.EndsWith("""-[Client_Login_Req]:{ "account": "wren", "passwd": "***" }""", all[2]);
        Assert.EndsWith("""-[Client_Login_Req]:{ "account": "key" }""", all[3]);

        // This file begins with a header of three lines.
        string[] moves = Read("Client_Role_Move");
        Assert.Equal("Client_Role_Move", moves[1]);
        // Y is 0 here, the default value, and so it is left out.
        Assert.EndsWith("""]:{ "x": 100 }""", moves[3]);
        // Three lines of header and the two moves; the logins aren't in this file.
        Assert.Equal(5, moves.Length);

        static string[] Read(string name) => File.ReadAllLines(Path.Combine(Folders.Persistent, name + ".txt"));
    });

    static void Send<T>(T message) where T : IMessage<T>
    {
        string name = typeof(T).Name;
        // The conversion depends only on the name, so any type argument would do. Its result must
        // be a name in ClientMessageID, or Parse throws.
        int id = (int)Enum.Parse<ClientMessageID>(NL_NMsg<Client_Role_Move>.ProtoName2Enum(name));
        Singleton<NetStreamLogger>.Instance.Log(id, name, 0, message.ToByteArray());
    }
}
