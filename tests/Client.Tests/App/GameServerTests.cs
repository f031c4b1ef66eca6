/*
 * Runs the real client connection against a RecordingServer in the same process, which stores what
 * the client sends. Connect starts the game, points it at the server's port and returns once the
 * client has reported success. After that, tests send through server.Peers and use Headless.Until
 * to run the client until an event, a flag or a count shows that a message has arrived. Counts in
 * the server add up over reconnections, so each expected number includes the earlier messages.
 */
using System.Collections;
using System.Numerics;
using Clientsave;
using Engine;
using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>Messages between the game and its server, over real sockets.</summary>
public sealed class GameServerTests
{
    [Fact]
    public void Settings_AreExchangedWithTheServer() => FreshClient.Run(static () =>
    {
        using var server = new RecordingServer();
        Connect(server);
        var record = new GameSettingConfig { AttackMode = 3 };
        var notice = new Server_Setting_Ntf();
        string text = Convert.ToBase64String(record.ToByteArray());
        notice.Infos.Add(new SettingInfo { Key = SettingType.GameSettingConfig, Value = text });
        server.Peers[0].Send(ServerMessageID.ServerSettingNtf, notice);
        // The notice arrives over a socket, so the settings can be compared only after this event.
        Headless.Until(() => Headless.Events.Contains(GameMessage.ServerSendSettingData));
        var data = GameApp.Instance.GameData;
        Assert.Equal(record, data.GetGameSettingConfig());

        var changed = new GameSettingConfig { AttackMode = 4 };
        data.SaveGameSettingConfig(changed);
        // Saving also sends an update to the server when there is a connection, here with one
        // entry.
        Headless.Until(() => server.Settings.Count == 1);
        Assert.Equal(SettingType.GameSettingConfig, server.Settings[0].Key);
        Assert.Equal(changed, GameSettingConfig.Parser.ParseFrom(Convert.FromBase64String(server.Settings[0].Value)));

        // Settings that were changed without a connection are sent later, and not replaced by the server's old ones.
        ChangeWhileDisconnected();
        // The reconnection added a peer, so the last one is the current connection. Its empty
        // notice makes the client send the waiting record, which is the second update.
        server.Peers[^1].Send(ServerMessageID.ServerSettingNtf, new Server_Setting_Ntf());
        Headless.Until(() => server.Settings.Count == 2);
        Assert.Equal(record, data.GetGameSettingConfig());

        // Other servers don't send theirs again.
        ChangeWhileDisconnected();
        // No settings notice comes after this reconnection, so the completed scene is what makes
        // the client send the waiting record.
        GameEvents.LevelMsg_LoadSceneComplete.Raise();
        Headless.Until(() => server.Settings.Count == 3);

        void ChangeWhileDisconnected()
        {
            GameApp.Instance.ConnectManager.CloseGameConnect();
            data.SettingData.SetMessage(record);
            // Success events of earlier connections must be removed first, or the wait below would
            // end before the new connection exists.
            Headless.Events.Clear();
            GameApp.Instance.ConnectManager.ConnectAsync();
            Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Success));
        }
    });

    [Fact]
    public void MessagesDuringLoading_AreHandledAfterwards() => FreshClient.Run(static () =>
    {
        using var server = new RecordingServer();
        bool loaded = false;
        IEnumerator Load()
        {
            yield return new WaitUntil(() => loaded);
        }
        // Both loading steps wait for the same flag, so setting it once lets the whole level load
        // finish.
        Recorder.Results["ILevelManager.LoadLevel"] = Load;
        Recorder.Results["ILevelManager.LoadSceneComplete"] = Load;
        Connect(server, new GameApp
        {
            FairyManager = new NoFairyUtils(),
            UnitManager = new TestUnits { PlayerAt = Vector3.Zero },
            NewLevel = _ => Recorder.Of<ILevelManager>(),
        });

        int handled = 0;
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerPrestigeChangeNtf, _ => handled++);
        // The callback checks that no message has been handled yet when it runs, so entering the
        // level comes before the held messages.
        GameApp.Instance.EnterLevel(LevelTypeE.common, () => Assert.Equal(0, handled));
        for (int i = 0; i < 3; i++)
            server.Peers[0].Send(ServerMessageID.ServerPrestigeChangeNtf, new Server_Prestige_Change_Ntf());
        // After the pong, all earlier messages have arrived.
        server.Peers[0].SendPing();
        Headless.Until(() => server.Peers[0].Pongs > 0);
        // Gives the client one more frame in which it could wrongly handle the messages that have
        // arrived.
        Headless.Frame();
        Assert.Equal(0, handled);
        loaded = true;
        Headless.Until(() => handled == 3);

        // The client lets a few frames pass before it reports that it is ready.
        int before = Clock.Frame;
        Headless.Until(() => server.Ready);
        Assert.True(Clock.Frame - before >= 3);
    });

    [Fact]
    public void RequestsWithoutAResponse_AreSentAgainOnce() => FreshClient.Run(static () =>
    {
        using var server = new RecordingServer();
        Connect(server);
        var repeated = GameApp.Instance.MsgRepeatManager;
        var update = new Client_Setting_Update();
        update.Infos.Add(new SettingInfo { Value = "old" });
        repeated.AddRepeatMsg(ClientMessageID.ClientSettingUpdate, update);
        repeated.AddRepeatMsg(ClientMessageID.ClientHomeMapUnlock, new Client_HomeMap_Unlock());
        // This request is added last and serves as a marker: once the server has it, a wrongly
        // repeated earlier request would have arrived too.
        repeated.AddRepeatMsg(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());

        // The server responds only to the second request.
        bool isReceived = false;
        // Waiting for this receiver makes sure that the client has seen the response before
        // requests are repeated.
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerHomeMapUnlock, _ => isReceived = true);
        server.Peers[0].Send(ServerMessageID.ServerHomeMapUnlock, new Server_HomeMap_Unlock());
        Headless.Until(() => isReceived);
        // The message is changed after it was added, and the server gets "new". The manager
        // therefore keeps the object itself and writes its bytes only when it sends.
        update.Infos[0].Value = "new";
        repeated.InvokeRepeatMsg();
        // The second call must send nothing, since a request is dropped once it has been repeated.
        // A second update would make Assert.Single fail.
        repeated.InvokeRepeatMsg();
        Headless.Until(() => server.Ready); // The last request has arrived, and so have all others.
        Assert.Equal("new", Assert.Single(server.Settings).Value);
        Assert.False(server.UnlockedLand);

        // Without a connection, the request waits.
        var manager = GameApp.Instance.ConnectManager;
        manager.CloseGameConnect();
        repeated.AddRepeatMsg(ClientMessageID.ClientSettingUpdate, update);
        // This call has no connection to send on and must keep the request, so that the call after
        // the reconnection can deliver it as the second update.
        repeated.InvokeRepeatMsg();
        Headless.Events.Clear();
        manager.ConnectAsync();
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Success));
        repeated.InvokeRepeatMsg();
        Headless.Until(() => server.Settings.Count == 2);
    });

    /// <summary>
    /// Returns only after the connection succeeded, because callers use server.Peers[0] right
    /// afterwards. The server must already be listening, since its port is read here.
    /// </summary>
    static void Connect(MessageServer server, GameApp? game = null)
    {
        var manager = Headless.Start(game);
        manager.serverIp = "127.0.0.1";
        manager.Port = server.Port;
        manager.ConnectAsync();
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Success));
    }

    sealed class RecordingServer : MessageServer
    {
        /// <summary>
        /// Handlers are registered before Start, so no client can connect while one is still
        /// missing.
        /// </summary>
        public RecordingServer()
        {
            On(ClientMessageID.ClientSettingUpdate, Client_Setting_Update.Parser,
                (_, message) => Settings.AddRange(message.Infos));
            On(ClientMessageID.ClientHomeMapUnlock, Client_HomeMap_Unlock.Parser, (_, _) => UnlockedLand = true);
            On(ClientMessageID.ClientReadyNtf, Client_Ready_Ntf.Parser, (_, _) => Ready = true);
            Start();
        }

        /// <summary>
        /// Holds single entries, not messages: an update with two entries would raise the count by
        /// two.
        /// </summary>
        public List<SettingInfo> Settings { get; } = [];

        public bool UnlockedLand { get; private set; }

        /// <summary>
        /// Stays true once set, so it can show only the first ready message of a test.
        /// </summary>
        public bool Ready { get; private set; }
    }
}
