using System.Text.Json;
using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>A player at home or on a visit, and what the server has sent.</summary>
sealed class PlayerAtHome : GProtocol, IDisposable
{
    readonly RemotePlayer connection;

    /// <summary>A player called Ann, who is created if necessary.</summary>
    /// <param name="items">The items in the character's record.</param>
    public PlayerAtHome(Realm realm, string items) : this(realm, NewRole(realm, items)) { }

    /// <param name="host">The owner of the home; null for the player's own.</param>
    public PlayerAtHome(Realm realm, RoleRecord role, RoleRecord? host = null)
    {
        role.Room = Realm.HomeOf((host ?? role).Card.RoleId);
        connection = RemotePlayer.Enter(realm, role, this);
        Headless.Until(() => OpenAreas.Count > 0);
    }

    public List<int> OpenAreas { get; } = [];

    public List<(ServerMessageID Id, byte[] Body)> Received { get; } = [];

    /// <summary>What the player sees, by entity id.</summary>
    public Dictionary<uint, Common_Creature> Entities { get; } = [];

    /// <summary>The server's results for building and for unlocking land. 0 means success.</summary>
    public List<int> Results { get; } = [];

    /// <summary>Whether the server has rejected each action.</summary>
    public List<bool> Rejected { get; } = [];

    /// <summary>The entity ids of the players on the seat that changed last.</summary>
    public string Sitters { get; private set; } = "";

    /// <summary>How many structures are stored, by the id of their plan.</summary>
    public Dictionary<uint, uint> Store { get; private set; } = [];

    /// <summary>The latest list of structures.</summary>
    public IList<Server_AllHomebuildingId_Rsp.Types.NameIdPos> Buildings { get; private set; } = [];

    /// <summary>The current animation of the structure that changed last.</summary>
    public string Animation { get; private set; } = "";

    public Dictionary<(int X, int Y), int> Floors { get; } = [];

    public override bool DealProtocol(ProtocolStruct frame)
    {
        byte[] body = frame.Body.ToArray();
        Received.Add(((ServerMessageID)frame.protoId, body));
        switch ((ServerMessageID)frame.protoId)
        {
            case ServerMessageID.ServerUnlockMapList:
                OpenAreas.AddRange(Server_UnlockMapList.Parser.ParseFrom(body).Unlockmaplist);
                break;
            case ServerMessageID.ServerHomeMapUnlock:
                Results.Add(Server_HomeMap_Unlock.Parser.ParseFrom(body).Succ);
                break;
            case ServerMessageID.ServerCreatureAppear:
                var creature = Server_Creature_Appear.Parser.ParseFrom(body).Creature;
                Entities[creature.UserObjId] = creature;
                ReadSitters(creature.Prop);
                break;
            case ServerMessageID.ServerPropChange:
                ReadSitters(Server_Prop_Change.Parser.ParseFrom(body).Prop);
                break;
            case ServerMessageID.ServerPlayActionRsp:
                Rejected.Add(Server_Play_Action_Rsp.Parser.ParseFrom(body).Errorcode != 0);
                break;
            case ServerMessageID.ServerCreatureDisappear:
                Entities.Remove(Server_Creature_Disappear.Parser.ParseFrom(body).ObjId);
                break;
            case ServerMessageID.ServerAllHomebuildingIdRsp:
                Buildings = Server_AllHomebuildingId_Rsp.Parser.ParseFrom(body).AllHomebuilding;
                break;
            case ServerMessageID.ServerAnimStatePlay:
                Animation = Server_AnimState_Play.Parser.ParseFrom(body).Animname;
                break;
            case ServerMessageID.ServerTileNtf:
                foreach (var tile in Server_Tile_Ntf.Parser.ParseFrom(body).Tiles)
                    Floors[(tile.X, tile.Y)] = tile.Value;
                break;
            case ServerMessageID.ServerHomeBuildRsp:
                var response = Server_Home_Build_Rsp.Parser.ParseFrom(body);
                Results.AddRange(
                    from result in (IEnumerable<Server_Home_Build_Rsp.Types.builderror>)
                        [.. response.RecycleErrorCode, .. response.MoveErrorCode, .. response.BuildErrorCode, .. response.PlaceErrorCode]
                    select result.Ret);
                break;
            case ServerMessageID.ServerHomeBuildingBag:
                Store = Server_Home_Building_Bag.Parser.ParseFrom(body).Allitems.ToDictionary(item => item.BuildingId, item => item.Num);
                break;
        }
        return true;
    }

    /// <returns>The server's result for each part of the request.</returns>
    public int[] RequestResults(ClientMessageID id, IMessage message)
    {
        Results.Clear();
        Send(id, message);
        Headless.Until(() => Results.Count > 0);
        return [.. Results];
    }

    public int[] Build(params (uint Id, int X, int Z)[] pieces) => RequestResults(ClientMessageID.ClientHomeBuildReq, new Client_Home_Build_Req
    {
        Build =
        {
            pieces.Select(piece => new Client_Home_Build_Req.Types.buildinfo { BuildingId = piece.Id, X = piece.X, Z = piece.Z }),
        },
    });

    public void Send(ClientMessageID id, IMessage message) => connection.Send(id, message);

    /// <returns>The response to this request, not to an earlier one.</returns>
    public T Request<T>(ClientMessageID id, IMessage message, ServerMessageID responseId, MessageParser<T> parser) where T : IMessage<T>
    {
        Received.RemoveAll(message => message.Id == responseId);
        Send(id, message);
        return Await(responseId, parser);
    }

    public T Await<T>(ServerMessageID id, MessageParser<T> parser) where T : IMessage<T>
    {
        Headless.Until(() => Received.Exists(message => message.Id == id));
        return parser.ParseFrom(Received.First(message => message.Id == id).Body);
    }

    /// <summary>Requests the list of structures.</summary>
    public Server_AllHomebuildingId_Rsp.Types.NameIdPos[] ListBuildings() =>
        [.. Request(ClientMessageID.ClientGetAllHomebuildingIdReq, new Client_Get_AllHomebuildingId_Req(),
            ServerMessageID.ServerAllHomebuildingIdRsp, Server_AllHomebuildingId_Rsp.Parser).AllHomebuilding];

    /// <summary>Dropped items would be included, because their names start with "goods.", too.</summary>
    public (string Kind, uint Id)[] VisibleStructures() =>
        [.. Entities.Where(entity => entity.Value.Name.StartsWith("goods.")).Select(entity => (entity.Value.Prefab, entity.Key))];

    public void Dispose() => connection.Dispose();

    static RoleRecord NewRole(Realm realm, string belongings)
    {
        var role = realm.Players.Find("Ann") ?? realm.Players.Create("Ann", new Role_Base_Info { Name = "Ann" })!;
        role.Parts["belongings"] = JsonDocument.Parse(belongings).RootElement;
        return role;
    }

    void ReadSitters(Server_Prop properties) =>
        Sitters = properties.PropertyString.FirstOrDefault(text => text.Type == Tovrin.ValueType.PropSitPlayers)?.Value ?? Sitters;
}
