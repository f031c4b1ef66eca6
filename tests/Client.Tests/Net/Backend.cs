/*
 * Runs a realm in a temporary folder and takes the client through its whole login. EnterGame signs
 * in at the lobby server, picks or creates a role, and uses the ID and token from there to connect
 * to the game server and enter the room. Each step waits for its event or reply before the next
 * one starts, and the flags of Reconnect are set by hand along the way.
 */
using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>The sample servers, and a client that logs in without the game's scripts.</summary>
sealed class Backend : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("servers-").FullName;

    /// <summary>
    /// The realm is started before the client is set up, since its lobby port goes into the login.
    /// The token comes straight from the realm, so no login service is needed.
    /// </summary>
    public Backend()
    {
        Realm = new Realm(new Database(folder));
        Realm.Start();
        Login = new TestLogin(LobbyServer.Port);
        Login.Token = Realm.LobbyTokenFor(Login.Accountid);
        Manager = Headless.Start(Login.NewGame());
        Manager.serverIp = "127.0.0.1";
        Manager.Port = Game.Port;
        Reconnect = GNetReconnectManager.Instance;
    }

    public Realm Realm { get; }

    public GameServer Game => Realm.Games[0];

    public LobbyServer LobbyServer => Realm.Lobby;

    public GTCPConnectManager Manager { get; }

    public GNetReconnectManager Reconnect { get; }

    public TestLogin Login { get; }

    /// <summary>Logs in and enters the first room. Creates a character if there is none.</summary>
    public void EnterGame()
    {
        Manager.ConnectAsyncLobby();
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Lobby_Success));
        Reconnect.HasConnectLobbyServer = true;
        var roles = Request<Server_Auth_res>(ServerMessageID.ServerAuthRes, () => Manager.SendLobbyNetMessage(
            new Client_Auth { Accountid = Login.Accountid, Token = Login.Token }));
        // An account without roles gives null here, so the role then comes from the creation
        // reply.
        var card = roles.RoleBaseInfo.FirstOrDefault()
            ?? Request<Server_RoleCreate_res>(ServerMessageID.ServerRoleCreateRes, () => Manager.SendLobbyNetMessage(
                new Client_RoleCreate { RoleBaseInfo = new Role_Base_Info { Name = "Ann", ModId = 2 } })).RoleBaseInfo;
        Reconnect.mAccountHasRole = true;
        var response = Request<Server_EnterGame_res>(
            ServerMessageID.ServerEnterGameRes, () => Manager.SendLobbyNetMessage(new Client_EnterGame { RoleId = card.RoleId }));
        (Login.GameRoleId, Login.GameToken) = (response.RoleId, response.Token);

        Manager.ConnectAsync();
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Success));
        Reconnect.HasConnectGameServer = true;
        Authenticate();
        Enter();
    }

    public void Authenticate() => Assert.Equal(Server_AuthGameResponse.Types.ResponseCode.Ok, Request<Server_AuthGameResponse>(
        ServerMessageID.ServerAuthGameResponse,
        () => Manager.SendNetMessage(new Client_AuthGameRequest { RoleId = Login.GameRoleId, Token = Login.GameToken })).Code);

    /// <summary>Enters the room after <see cref="Authenticate"/>.</summary>
    public void Enter()
    {
        // Events keeps earlier entries, so the count must be taken before the request. After one
        // entry, the wait ends at the second.
        int entered = Entries();
        Reconnect.SendEnterGameNormalReq();
        Headless.Until(() => Entries() > entered);

        static int Entries() => Headless.Events.Count(name => name == GameMessage.LevelMsg_LoadSceneComplete);
    }

    public void Dispose()
    {
        // The servers stop first, then the database closes, and the folder goes last, when its
        // files are no longer in use.
        Realm.Dispose();
        Realm.Database.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    static T Request<T>(ServerMessageID responseId, Action send) where T : class, IMessage<T>
    {
        T? received = null;
        void OnMessage(GEvent e) => received = (T)e.Data!;
        // Registered before the request is sent, so that the reply can't be missed.
        GNetManager.Instance.AddNetMsgReceiver((uint)responseId, OnMessage);
        send();
        Headless.Until(() => received != null, typeof(T).Name);
        GNetManager.Instance.RemoveNetMsgReceiver((uint)responseId, OnMessage);
        return received!;
    }
}
