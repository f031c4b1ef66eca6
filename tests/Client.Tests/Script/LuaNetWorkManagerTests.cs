/*
 * Runs a Lua script as a message handler between the client and two local servers, and checks that
 * each answer reaches the server whose time it carries. TestResponse starts a game server and a
 * lobby server, lets Connect join the client to both, and only then loads the script and hands its
 * globals to LuaNetWorkManager. The script echoes the raw bytes, and each TimeServer collects in
 * Times what comes back, so comparing the two lists shows where the answers went. The same steps
 * run with the servers' Crypto flag on and off.
 */
using Engine.Scripting;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class LuaNetWorkManagerTests
{
    /// <summary>
    /// Records times from the servers (message 78) and sends them back to the same server (message 50). Messages with more than two bytes
    /// are from the lobby, because its times start at 1000.
    /// </summary>
    const string Script = """
        received = ''
        local net = CS.LuaNetWorkManager.Instance
        net:S2CMsgIdRegister(78)
        Net = {}
        function Net.OnAck(id, body)
            received = received .. id .. ' ' .. #body .. (raised and ' after the event, ' or ', ')
            if body == '' then
                error('no time')
            end
            if #body == 2 then
                net:SendNetMessage(50, body)
            else
                net:SendNetMessageLobby(50, body)
            end
        end
        """;

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void ScriptResponse_ReachesTheRequestingServer(bool crypto)
    {
        // A static lambda can't capture the parameter, so each branch passes its own constant.
        if (crypto)
            FreshClient.Run(static () => TestResponse(crypto: true));
        else
            FreshClient.Run(static () => TestResponse(crypto: false));
    }

    static void TestResponse(bool crypto)
    {
        using var game = new TimeServer { Crypto = crypto };
        using var lobby = new TimeServer { Crypto = crypto };
        Connect(game, lobby);
        using var lua = new LuaEnv(new ExportedTypes().Add(typeof(LuaNetWorkManager)));
        lua.Run(Script);
        LuaNetWorkManager.Instance.Init(lua.Globals);
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerTimeDelay, _ => lua.Globals["raised"] = true);

        // Protobuf leaves out a field with the default value, so time 0 arrives as an empty body.
        // The script notes it in received first and raises its error afterwards, so the wait ends
        // although the handler fails.
        game.Send(0);
        Headless.Until(() => lua.Globals.Get<string>("received") != "");
        Assert.Contains("no time", Assert.Single(Headless.Errors));

        // The script hasn't registered this message. If it got it all the same, another id would
        // stand between the two 78s in the text checked below.
        game.Peers[0].Send(ServerMessageID.ServerToastNtf, new Server_Toast_Ntf { ToastId = 5 });
        // Time 7 takes one byte for the field's tag and one for the value, so the script answers
        // to the game. 1000 needs two bytes for the value, as each carries 7 bits, so the script
        // takes the lobby's way.
        game.Send(7);
        lobby.Send(1000);
        Headless.Until(() => game.Times.Count + lobby.Times.Count == 2);
        Assert.Equal([7], game.Times);
        Assert.Equal([1000], lobby.Times);
        Assert.StartsWith("78 0 after the event, 78 ", lua.Globals.Get<string>("received"));
        Assert.Empty(Headless.Errors);

        LuaNetWorkManager.Instance.S2CMsgIdRemove((int)ServerMessageID.ServerTimeDelay);
        lua.Globals["received"] = "";
        int raised = 0;
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerToastNtf, _ => raised++);
        // The toast follows the time on the same connection and serves as a marker: once its
        // receiver has run, the time has been handled too, and an empty received proves that the
        // script wasn't called.
        game.Send(7);
        game.Peers[0].Send(ServerMessageID.ServerToastNtf, new Server_Toast_Ntf());
        Headless.Until(() => raised == 1);
        Assert.Equal("", lua.Globals.Get<string>("received"));
    }

    static void Connect(TimeServer game, TimeServer lobby)
    {
        var manager = Headless.Start(new TestLogin(lobby.Port).NewGame());
        manager.serverIp = "127.0.0.1";
        manager.Port = game.Port;
        manager.ConnectAsync();
        manager.ConnectAsyncLobby();
        // The two connections may succeed in either order. Both are needed before the test goes
        // on, because TimeServer.Send uses the first peer of its server.
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Success));
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Lobby_Success));
    }

    /// <summary>A server that sends times and records those it receives.</summary>
    sealed class TimeServer : MessageServer
    {
        public TimeServer()
        {
            On(ClientMessageID.ClientTimeDelay, Client_Time_Delay.Parser, (_, message) => Times.Add(message.Timestamp));
            Start();
        }

        public List<long> Times { get; } = [];

        public void Send(long time) => Peers[0].Send(ServerMessageID.ServerTimeDelay, new Server_Time_Delay { Timestamp = time });
    }
}
