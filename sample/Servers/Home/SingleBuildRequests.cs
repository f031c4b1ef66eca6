/*
 * Translates requests about single structures into the batch request of Building, which applies
 * the rules and returns result codes. Making, placing and recycling then send the player a reply
 * in the older format, followed by the store. Moving sends nothing from here. Guests can use none
 * of these requests.
 */
using Tovrin;
using BuildRequest = Tovrin.Client_Home_Build_Req.Types;

namespace Servers;

/// <summary>Older requests for a single structure. The rules are the same as in <see cref="Building"/>.</summary>
sealed class SingleBuildRequests : RoomSystem
{
    /// <summary>An id that no structure has.</summary>
    const uint Unknown = uint.MaxValue;

    public SingleBuildRequests(Room room, Building building)
    {
        room.On(ClientMessageID.ClientMakeBuildingReq, Client_Make_Building_Req.Parser, (player, request) =>
        {
            // The batch holds exactly one piece, so its code is read from index 0 of the build
            // results; the place request below does the same with the place results.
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
            // The request can name structures in two lists. They are joined with the plain ids
            // first, and the kinds below keep that order.
            uint[] all = [.. request.ObjId, .. request.Loc.Select(static location => location.ObjId)];
            // The kinds must be read before Build, because a recycled structure could no longer be
            // found by its id afterwards. An id without a structure gives an empty name, which
            // keeps the positions aligned.
            string[] kinds = Array.ConvertAll(all, id => (room.Find(id) as Structure)?.Record.Kind ?? "");
            var results = building.Build(player,
                new Client_Home_Build_Req { Recycle = { all.Select(static id => new BuildRequest.recycleinfo { ObjId = id }) } });
            player.Send(ServerMessageID.ServerRecycleBuildingRsp, new Server_Recycle_Building_Rsp
            {
                Ret = { results.RecycleErrorCode.Select(static result => result.Ret) }, PrefabName = { kinds },
            });
            building.SendStore(player);
        }, fromGuests: false);
        room.On(ClientMessageID.ClientMoveBuildingReq, Client_Move_Building_Req.Parser, (player, request) =>
        {
            // Without a location there is nothing to move, and the request is dropped silently.
            if (request.Loc is { } location)
                building.Build(player, new Client_Home_Build_Req
                {
                    Move =
                    {
                        new BuildRequest.moveinfo
                        {
                            ObjId = location.ObjId, X = location.X, Y = location.Y, Z = location.Z, Dir = location.Direction,
                        },
                    },
                });
        }, fromGuests: false);
    }

    /// <summary>
    /// A kind without a plan gets the id Unknown instead of failing here, so Build still receives a
    /// piece and decides the result. A missing location becomes position 0, 0, 0 with direction 0.
    /// </summary>
    static BuildRequest.buildinfo Piece(string kind, Location? location) => new()
    {
        BuildingId = Plan.Of(kind)?.Id ?? Unknown, X = location?.X ?? 0, Y = location?.Y ?? 0, Z = location?.Z ?? 0, Dir = location?.Direction ?? 0,
    };
}
