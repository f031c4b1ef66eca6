using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>A player in the first room of the sample world. Tests can send any message from the game server.</summary>
sealed class ClientInRoom : IDisposable
{
    readonly TestWorld world = new();
    int lastState;

    public ClientInRoom(GameApp? game = null)
    {
        Player = new LoginDriver(game);
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerEnterRoomRsp,
            e => Room ??= ((Server_Enter_Room_Rsp)e.Data!).Clone());
        SentMessages = new MessageLog(world);
        Player.Enter();
        AssertResponds();

        // Skips the story and the guide for new players.
        bool isStoryRunning = Game.StoryManager.GetStorying();
        const int Guide = 2000;
        SendFromServer((ServerMessageID.ServerTaskScheduleNtf,
            new Server_TaskSchedule_Ntf { Tasks = { new Task_Entry { TaskId = Guide, Status = (int)TaskState.Finished } } }));
        Game.EventManager.Clear();
        GameEvents.Story_Msg_Skip_Story_Req.Raise();

        // The client reports the start and the end of the story.
        Headless.Until(() => !isStoryRunning || SentMessages.Requests(ClientMessageID.ClientStoryReq, Client_Story_Req.Parser).Length == 2);
        Headless.Frame(0.6); // Just after a story, presses don't count.
        SentMessages.Clear();
    }

    public LoginDriver Player { get; }

    public MessageLog SentMessages { get; }

    /// <summary>The server's description of the first room.</summary>
    public Server_Enter_Room_Rsp Room { get; private set; } = null!;

    public Realm Realm => world.Servers.Realms[0];

    public RoleRecord Role => world.RoleOfAnn;

    /// <inheritdoc cref="TestWorld.Read"/>
    public string Read(string record) => world.Read(record);

    static GameApp Game => GameApp.Instance;

    string CurrentState => $"{Player.Stage} ({Player.Message}), {Game.GameData.CurLevelData.CurRoomID}"
        + (GameApp.isSyncLoading || GTovrinProtocolImpl.bInEnterRoom ? ", which still loads" : "");

    /// <summary>The message that shows another player, who looks like this client's player and stands at the same position.</summary>
    public (ServerMessageID Id, IMessage Message) Appearing(uint id)
    {
        var other = Room.Player.Comm.Clone();
        (other.UserId, other.UserObjId, other.Prop.ObjId) = (id, id, id);
        return (ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear { Creature = other });
    }

    public Server_Enter_Room_Rsp RoomNamed(string id)
    {
        var room = Room.Clone();
        room.Roomid = id;
        return room;
    }

    /// <summary>Sends messages from the server, and waits until the client has handled them.</summary>
    public void SendFromServer(params (ServerMessageID Id, IMessage Message)[] messages)
    {
        SendFromServerWithoutWaiting(messages);
        AssertResponds();
    }

    /// <summary>For tests that watch how the client handles the messages, and for messages that end the connection.</summary>
    public void SendFromServerWithoutWaiting(params (ServerMessageID Id, IMessage Message)[] messages)
    {
        var peer = Realm.Games.SelectMany(game => game.Peers).Single();
        foreach (var (id, message) in messages)
            peer.Send(id, message);
    }

    /// <summary>Fails if the client no longer handles messages.</summary>
    public void AssertResponds()
    {
        int state = ++lastState;
        string? received = null;
        Game.AddEventOnce(GameMessage.SetMainLogString, e => received = (string)e.Data!);
        SendFromServerWithoutWaiting((ServerMessageID.ServerStateNtf, new Server_State_Ntf { ObjState = state }));
        Headless.Until(() => received == $"Status: {state}", seen: () => $"{received}, {CurrentState}");
    }

    public void AwaitRoom(string id) => Headless.Until(
        () => Game.GameData.CurLevelData.CurRoomID == id && Game.CheckHostDataLoadOver() && !GameApp.isSyncLoading && Game.BInLevel,
        $"the room {id}", () => CurrentState);

    public void Dispose() => world.Dispose();
}
