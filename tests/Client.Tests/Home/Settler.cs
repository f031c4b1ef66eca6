using System.Text.Json;
using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>A player at home, who knows what he was told of his land.</summary>
sealed class Settler : GProtocol, IDisposable
{
    readonly RemotePlayer connection;

    /// <summary>Ann, who hasn't been there before.</summary>
    /// <param name="things">What stands in her record.</param>
    public Settler(Realm realm, string things) : this(realm, NewRole(realm, things)) { }

    /// <param name="host">Whom he visits; by himself he is at home.</param>
    public Settler(Realm realm, RoleRecord role, RoleRecord? host = null)
    {
        role.Room = Realm.HomeOf((host ?? role).Card.RoleId);
        connection = RemotePlayer.Enter(realm, role, this);
        Headless.Until(() => Land.Count > 0);
    }

    public List<int> Land { get; } = [];

    /// <summary>Everything that the server has said.</summary>
    public List<(ServerMessageID Id, byte[] Body)> Heard { get; } = [];

    /// <summary>All that stands there, by number.</summary>
    public Dictionary<uint, Common_Creature> Seen { get; } = [];

    /// <summary>What the server has answered to each wish.</summary>
    public List<int> Answers { get; } = [];

    /// <summary>Whether each deed was refused.</summary>
    public List<bool> Refused { get; } = [];

    /// <summary>By seat of the latest chair: who sits there.</summary>
    public string Sitters { get; private set; } = "";

    /// <summary>What was taken back, by its number among the plans.</summary>
    public Dictionary<uint, uint> Store { get; private set; } = [];

    /// <summary>All that stands, as the server lists it.</summary>
    public IList<Server_AllHomebuildingId_Rsp.Types.NameIdPos> Buildings { get; private set; } = [];

    /// <summary>What the last thing that changed plays now.</summary>
    public string Plays { get; private set; } = "";

    /// <summary>What covers which tile.</summary>
    public Dictionary<(int X, int Y), int> Floors { get; } = [];

    public override bool DealProtocol(ProtocolStruct frame)
    {
        byte[] body = frame.Body.ToArray();
        Heard.Add(((ServerMessageID)frame.protoId, body));
        switch ((ServerMessageID)frame.protoId)
        {
            case ServerMessageID.ServerUnlockMapList:
                Land.AddRange(Server_UnlockMapList.Parser.ParseFrom(body).Unlockmaplist);
                break;
            case ServerMessageID.ServerHomeMapUnlock:
                Answers.Add(Server_HomeMap_Unlock.Parser.ParseFrom(body).Succ);
                break;
            case ServerMessageID.ServerCreatureAppear:
                var one = Server_Creature_Appear.Parser.ParseFrom(body).Creature;
                Seen[one.UserObjId] = one;
                Watch(one.Prop);
                break;
            case ServerMessageID.ServerPropChange:
                Watch(Server_Prop_Change.Parser.ParseFrom(body).Prop);
                break;
            case ServerMessageID.ServerPlayActionRsp:
                Refused.Add(Server_Play_Action_Rsp.Parser.ParseFrom(body).Errorcode != 0);
                break;
            case ServerMessageID.ServerCreatureDisappear:
                Seen.Remove(Server_Creature_Disappear.Parser.ParseFrom(body).ObjId);
                break;
            case ServerMessageID.ServerAllHomebuildingIdRsp:
                Buildings = Server_AllHomebuildingId_Rsp.Parser.ParseFrom(body).AllHomebuilding;
                break;
            case ServerMessageID.ServerAnimStatePlay:
                Plays = Server_AnimState_Play.Parser.ParseFrom(body).Animname;
                break;
            case ServerMessageID.ServerTileNtf:
                foreach (var tile in Server_Tile_Ntf.Parser.ParseFrom(body).Tiles)
                    Floors[(tile.X, tile.Y)] = tile.Value;
                break;
            case ServerMessageID.ServerHomeBuildRsp:
                var answer = Server_Home_Build_Rsp.Parser.ParseFrom(body);
                Answers.AddRange(
                    from result in (IEnumerable<Server_Home_Build_Rsp.Types.builderror>)
                        [.. answer.RecycleErrorCode, .. answer.MoveErrorCode, .. answer.BuildErrorCode, .. answer.PlaceErrorCode]
                    select result.Ret);
                break;
            case ServerMessageID.ServerHomeBuildingBag:
                Store = Server_Home_Building_Bag.Parser.ParseFrom(body).Allitems.ToDictionary(item => item.BuildingId, item => item.Num);
                break;
        }
        return true;
    }

    /// <returns>What the server answers.</returns>
    public int[] Ask(ClientMessageID id, IMessage message)
    {
        Answers.Clear();
        Say(id, message);
        Headless.Until(() => Answers.Count > 0);
        return [.. Answers];
    }

    public int[] Build(params (uint Id, int X, int Z)[] wishes) => Ask(ClientMessageID.ClientHomeBuildReq, new Client_Home_Build_Req
    {
        Build =
        {
            wishes.Select(wish => new Client_Home_Build_Req.Types.buildinfo { BuildingId = wish.Id, X = wish.X, Z = wish.Z }),
        },
    });

    public void Say(ClientMessageID id, IMessage message) => connection.Send(id, message);

    /// <returns>The answer to this message, and to none before it.</returns>
    public T Tell<T>(ClientMessageID id, IMessage message, ServerMessageID answer, MessageParser<T> parser) where T : IMessage<T>
    {
        Heard.RemoveAll(heard => heard.Id == answer);
        Say(id, message);
        return Await(answer, parser);
    }

    public T Await<T>(ServerMessageID id, MessageParser<T> parser) where T : IMessage<T>
    {
        Headless.Until(() => Heard.Exists(heard => heard.Id == id));
        return parser.ParseFrom(Heard.First(heard => heard.Id == id).Body);
    }

    /// <summary>All that was built, as the server lists it now.</summary>
    public Server_AllHomebuildingId_Rsp.Types.NameIdPos[] Standing() =>
        [.. Tell(ClientMessageID.ClientGetAllHomebuildingIdReq, new Client_Get_AllHomebuildingId_Req(),
            ServerMessageID.ServerAllHomebuildingIdRsp, Server_AllHomebuildingId_Rsp.Parser).AllHomebuilding];

    public (string Kind, uint Number)[] Built() =>
        [.. Seen.Where(one => one.Value.Name.StartsWith("goods.")).Select(one => (one.Value.Prefab, one.Key))];

    public void Dispose() => connection.Dispose();

    static RoleRecord NewRole(Realm realm, string things)
    {
        var role = realm.Players.Find("Ann") ?? realm.Players.Create("Ann", new Role_Base_Info { Name = "Ann" })!;
        role.Parts["belongings"] = JsonDocument.Parse(things).RootElement;
        return role;
    }

    void Watch(Server_Prop told) =>
        Sitters = told.PropertyString.FirstOrDefault(text => text.Type == Tovrin.ValueType.PropSitPlayers)?.Value ?? Sitters;
}
