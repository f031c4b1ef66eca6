using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>A player at home or on a visit.</summary>
sealed class PlayerAtHome : PlayerWithBags
{
    /// <summary>A player called Ann, who is created if necessary.</summary>
    /// <param name="items">The items in the character's record.</param>
    public PlayerAtHome(Realm realm, string items) : this(realm, NewRole(realm, "Ann", items)) { }

    /// <param name="host">The owner of the home; null for the player's own.</param>
    public PlayerAtHome(Realm realm, RoleRecord role, RoleRecord? host = null)
        : base(realm, role, Realm.HomeOf((host ?? role).Card.RoleId)) =>
        Await(ServerMessageID.ServerUnlockMapList, Server_UnlockMapList.Parser);

    /// <summary>How many structures are stored, by the id of their plan.</summary>
    public Dictionary<uint, uint> Store => Last(ServerMessageID.ServerHomeBuildingBag, Server_Home_Building_Bag.Parser)?.Allitems
        .ToDictionary(static item => item.BuildingId, static item => item.Num) ?? [];

    public int[] Build(params (uint Id, int X, int Z)[] pieces) => Build(new Client_Home_Build_Req
    {
        Build =
        {
            pieces.Select(piece => new Client_Home_Build_Req.Types.buildinfo { BuildingId = piece.Id, X = piece.X, Z = piece.Z }),
        },
    });

    /// <returns>The server's result for each part of the request.</returns>
    public int[] Build(Client_Home_Build_Req request)
    {
        var response = Request(
            ClientMessageID.ClientHomeBuildReq, request, ServerMessageID.ServerHomeBuildRsp, Server_Home_Build_Rsp.Parser);
        return [.. new[] { response.RecycleErrorCode, response.MoveErrorCode, response.BuildErrorCode, response.PlaceErrorCode }
            .SelectMany(static results => results).Select(static result => result.Ret)];
    }

    /// <summary>Requests the list of structures.</summary>
    public Server_AllHomebuildingId_Rsp.Types.NameIdPos[] ListBuildings() =>
        [.. Request(ClientMessageID.ClientGetAllHomebuildingIdReq, new Client_Get_AllHomebuildingId_Req(),
            ServerMessageID.ServerAllHomebuildingIdRsp, Server_AllHomebuildingId_Rsp.Parser).AllHomebuilding];

    /// <summary>Dropped items would be included, because their names start with "goods.", too.</summary>
    public (string Kind, uint Id)[] VisibleStructures() =>
        [.. Entities.Where(entity => entity.Value.Name.StartsWith("goods.")).Select(entity => (entity.Value.Prefab, entity.Key))];
}
