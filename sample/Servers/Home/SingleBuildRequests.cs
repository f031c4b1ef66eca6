using Tovrin;
using Wish = Tovrin.Client_Home_Build_Req.Types;

namespace Servers;

/// <summary>Clients may also wish for one piece at a time, by its name. The same rules hold.</summary>
sealed class SingleBuildRequests : RoomSystem
{
    /// <summary>No piece has the number.</summary>
    const uint Unknown = uint.MaxValue;

    public SingleBuildRequests(Room room, Building building)
    {
        room.On(ClientMessageID.ClientMakeBuildingReq, Client_Make_Building_Req.Parser, (player, request) =>
        {
            var results = building.Build(player, new Client_Home_Build_Req { Build = { Piece(request.RecipeName, request.Loc) } });
            player.Send(ServerMessageID.ServerMakeBuildingRsp,
                new Server_Make_Building_Rsp { Ret = results.BuildErrorCode[0].Ret, RecipeName = request.RecipeName });
            building.SendStore(player);
        }, fromGuests: false);
        room.On(ClientMessageID.ClientPlaceBuildingReq, Client_Place_Building_Req.Parser, (player, request) =>
        {
            var results = building.Build(player, new Client_Home_Build_Req { Place = { Piece(request.BuildingName, request.Loc) } });
            player.Send(ServerMessageID.ServerPlaceBuildingRsp,
                new Server_Place_Building_Rsp { Ret = results.PlaceErrorCode[0].Ret, BuildingName = request.BuildingName });
            building.SendStore(player);
        }, fromGuests: false);
        room.On(ClientMessageID.ClientRecycleBuildingReq, Client_Recycle_Building_Req.Parser, (player, request) =>
        {
            uint[] all = [.. request.ObjId, .. request.Loc.Select(static place => place.ObjId)];
            string[] kinds = Array.ConvertAll(all, id => (room.Find(id) as Structure)?.Record.Kind ?? "");
            var results = building.Build(player,
                new Client_Home_Build_Req { Recycle = { all.Select(static id => new Wish.recycleinfo { ObjId = id }) } });
            player.Send(ServerMessageID.ServerRecycleBuildingRsp, new Server_Recycle_Building_Rsp
            {
                Ret = { results.RecycleErrorCode.Select(static result => result.Ret) }, PrefabName = { kinds.Take(results.RecycleErrorCode.Count) },
            });
            building.SendStore(player);
        }, fromGuests: false);
        room.On(ClientMessageID.ClientMoveBuildingReq, Client_Move_Building_Req.Parser, (player, request) =>
        {
            if (request.Loc is { } place)
                building.Build(player, new Client_Home_Build_Req
                {
                    Move = { new Wish.moveinfo { ObjId = place.ObjId, X = place.X, Y = place.Y, Z = place.Z, Dir = place.Direction } },
                });
        }, fromGuests: false);
    }

    static Wish.buildinfo Piece(string kind, Location? place) => new()
    {
        BuildingId = Plan.Of(kind)?.Id ?? Unknown, X = place?.X ?? 0, Y = place?.Y ?? 0, Z = place?.Z ?? 0, Dir = place?.Direction ?? 0,
    };
}
