using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>Another player: only a connection, through which a test sends messages.</summary>
sealed class RemotePlayer : IDisposable
{
    readonly string name;
    readonly GTCPConnect connection;
    readonly TimeProtocol times = new();

    /// <summary>Connects to a server, without logging in.</summary>
    /// <param name="name">The name of the connection. It must be unique.</param>
    /// <param name="messages">Receives the server's messages.</param>
    public RemotePlayer(MessageServer server, string name = "Neighbour", GProtocol? messages = null)
    {
        this.name = name;
        connection = new GTCPConnect(sendLength: 30000) { IP = "127.0.0.1", Port = server.Port };
        GNetManager.Instance.AddConnect(name, connection);
        connection.AddProtocol(new GTovrinSharedImpl());
        connection.AddProtocol(times);
        if (messages != null)
            connection.AddProtocol(messages);
        var node = NetCryptMgr.Instance.GetConnectMsg(name);
        node.Crypt(true, (int)ClientMessageID.ClientExchangeKeyRequest, (int)ServerMessageID.ServerExchangeKeyResponse);
        connection.ConnectAsync();
        Headless.Until(() => connection.Connected);
        Send(ClientMessageID.ClientExchangeKeyRequest, new Client_ExchangeKeyRequest { PublicKey = node.GenerateClientPublicKey() });
        Headless.Until(() => node.Cipher != null);
    }

    /// <summary>Enters the first room with a new character.</summary>
    public static RemotePlayer Enter(Realm realm, string name) =>
        Enter(realm, realm.Players.Create(name, new Role_Base_Info { Name = name })!);

    /// <summary>Requests to enter the room in which a character was last, and waits until the room has handled this.</summary>
    public static RemotePlayer Enter(Realm realm, RoleRecord character, GProtocol? messages = null)
    {
        ulong role = character.Card.RoleId;
        var player = new RemotePlayer(realm.Find(character.Room)!, character.Card.Name, messages);
        player.Send(ClientMessageID.ClientAuthGameRequest,
            new Client_AuthGameRequest { RoleId = role, Token = realm.GameTokenFor(role) });
        player.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        player.AwaitRoom();
        return player;
    }

    /// <summary>
    /// Brings a character online, for friends, guild and mail, but into no room. Waits until that is done, because the login would kick the
    /// character from a room that it enters meanwhile.
    /// </summary>
    public static RemotePlayer EnterLobby(Realm realm, RoleRecord character, GProtocol? messages = null)
    {
        bool isOnline = false;
        realm.Lobby.PresenceChanged += OnPresenceChanged;
        var player = new RemotePlayer(realm.Lobby, character.Card.Name + " at the lobby", messages);
        player.Send(ClientMessageID.ClientAuth,
            new Client_Auth { Accountid = character.Account, Token = realm.LobbyTokenFor(character.Account) });
        player.Send(ClientMessageID.ClientLoginFriendReq, new Client_LoginFriendReq { Uid = $"{character.Card.RoleId}" });
        Headless.Until(() => isOnline);
        realm.Lobby.PresenceChanged -= OnPresenceChanged;
        return player;

        void OnPresenceChanged(RoleRecord role, bool isPresent) => isOnline |= role == character && isPresent;
    }

    public void Send(ClientMessageID id, IMessage message) => Assert.True(GNetUtil.SendNetMessage((uint)id, message, name));

    /// <summary>Sends a friend request to the player of the client, who accepts it.</summary>
    public void BecomeFriends()
    {
        var friends = FriendsManager.GetInstance();
        int before = friends.FriendsNum;
        Send(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = friends.CurrentUserID });
        Headless.Until(() => friends.ApplyFriendsList.Count == 1);
        friends.SendAgreeApplication(friends.ApplyFriendsList[0]);
        Headless.Until(() => friends.FriendsNum == before + 1 && friends.ApplyFriendsList.Count == 0);
    }

    /// <summary>Waits until the room has handled all previous messages, or has closed the connection.</summary>
    public void AwaitRoom()
    {
        int responses = times.Received.Count;
        GNetUtil.SendNetMessage((uint)ClientMessageID.ClientTimeDelay, new Client_Time_Delay(), name);
        Headless.Until(() => times.Received.Count > responses || !connection.Connected);
    }

    public void Dispose()
    {
        GNetManager.Instance.DestroyConnect(name);
        NetCryptMgr.Instance.ClearConnectMsg(name);
    }
}
