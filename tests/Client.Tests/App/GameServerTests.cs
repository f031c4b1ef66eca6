using System.Collections;
using System.Numerics;
using Clientsave;
using Engine;
using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>What the game itself has to say to its server, over real sockets.</summary>
public sealed class GameServerTests
{
    [Fact]
    public void ThePlayersRecordsTravelBothWays() => FreshClient.Run(static () =>
    {
        using var server = new RecordingServer();
        Connect(server);
        var record = new GameSettingConfig { AttackMode = 3 };
        var notice = new Server_Setting_Ntf();
        string text = Convert.ToBase64String(record.ToByteArray());
        notice.Infos.Add(new SettingInfo { Key = SettingType.GameSettingConfig, Value = text });
        server.Peers[0].Send(ServerMessageID.ServerSettingNtf, notice);
        Headless.Until(() => Headless.Events.Contains(GameMessage.ServerSendSettingData));
        var data = GameApp.Instance.GameData;
        Assert.Equal(record, data.GetGameSettingConfig());

        var changed = new GameSettingConfig { AttackMode = 4 };
        data.SaveGameSettingConfig(changed);
        Headless.Until(() => server.Settings.Count == 1);
        Assert.Equal(SettingType.GameSettingConfig, server.Settings[0].Key);
        Assert.Equal(changed, GameSettingConfig.Parser.ParseFrom(Convert.FromBase64String(server.Settings[0].Value)));

        // What changes on the way to another room isn't forgotten for what that one knows.
        GameApp.Instance.ConnectManager.CloseGameConnect();
        data.SettingData.SetMessage(record);
        Headless.Events.Clear();
        GameApp.Instance.ConnectManager.ConnectAsync();
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Success));
        server.Peers[^1].Send(ServerMessageID.ServerSettingNtf, new Server_Setting_Ntf());
        Headless.Until(() => server.Settings.Count == 2);
        Assert.Equal(record, data.GetGameSettingConfig());
    });

    [Fact]
    public void MessagesWaitWhileALevelLoadsAndTheServerHearsWhenItIsReady() => FreshClient.Run(static () =>
    {
        using var server = new RecordingServer();
        bool loaded = false;
        IEnumerator Load()
        {
            yield return new WaitUntil(() => loaded);
        }
        Recorder.Answers["ILevelManager.LoadLevel"] = Load;
        Recorder.Answers["ILevelManager.LoadSceneComplete"] = Load;
        Connect(server, new GameApp
        {
            FairyManager = new NoFairyUtils(),
            UnitManager = new TestUnits { Place = Vector3.Zero },
            NewLevel = _ => Recorder.Of<ILevelManager>(),
        });

        int dealt = 0;
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerPrestigeChangeNtf, _ => dealt++);
        GameApp.Instance.EnterLevel(LevelTypeE.common, () => Assert.Equal(0, dealt));
        for (int i = 0; i < 3; i++)
            server.Peers[0].Send(ServerMessageID.ServerPrestigeChangeNtf, new Server_Prestige_Change_Ntf());
        // The answer to a ping says that everything before it has arrived.
        server.Peers[0].SendPing();
        Headless.Until(() => server.Peers[0].Pongs > 0);
        Headless.Frame();
        Assert.Equal(0, dealt);
        loaded = true;
        Headless.Until(() => dealt == 3);
        int before = Clock.Frame;
        Headless.Until(() => server.Ready);
        Assert.True(Clock.Frame - before >= 3);
    });

    [Fact]
    public void KeptRequestsAreSentOnceMoreInTheirOrder() => FreshClient.Run(static () =>
    {
        using var server = new RecordingServer();
        Connect(server);
        var kept = GameApp.Instance.MsgRepeatManager;
        var first = new Client_Setting_Update();
        first.Infos.Add(new SettingInfo { Value = "old" });
        kept.AddRepeatMsg(ClientMessageID.ClientSettingUpdate, first);
        kept.AddRepeatMsg(ClientMessageID.ClientHomeMapUnlock, new Client_HomeMap_Unlock());
        kept.AddRepeatMsg(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        bool answered = false;
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerHomeMapUnlock, _ => answered = true);
        server.Peers[0].Send(ServerMessageID.ServerHomeMapUnlock, new Server_HomeMap_Unlock());
        Headless.Until(() => answered);
        first.Infos[0].Value = "new";
        kept.InvokeRepeatMsg();
        kept.InvokeRepeatMsg();
        Headless.Until(() => server.Ready);
        Assert.Equal("new", Assert.Single(server.Settings).Value);
        Assert.False(server.AskedForLand);

        // Without a line it waits.
        var manager = GameApp.Instance.ConnectManager;
        manager.CloseGameConnect();
        kept.AddRepeatMsg(ClientMessageID.ClientSettingUpdate, first);
        kept.InvokeRepeatMsg();
        Headless.Events.Clear();
        manager.ConnectAsync();
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Success));
        kept.InvokeRepeatMsg();
        Headless.Until(() => server.Settings.Count == 2);
    });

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
        public RecordingServer()
        {
            On(ClientMessageID.ClientSettingUpdate, Client_Setting_Update.Parser,
                (_, message) => Settings.AddRange(message.Infos));
            On(ClientMessageID.ClientHomeMapUnlock, Client_HomeMap_Unlock.Parser, (_, _) => AskedForLand = true);
            On(ClientMessageID.ClientReadyNtf, Client_Ready_Ntf.Parser, (_, _) => Ready = true);
            Start();
        }

        public List<SettingInfo> Settings { get; } = [];

        public bool AskedForLand { get; private set; }

        public bool Ready { get; private set; }
    }
}
