/*
 * Lets players who are not guests list the looks of a structure and pick one by name; Start
 * registers both handlers, and each request gets a reply.
 */
using Tovrin;

namespace Servers;

/// <summary>Owners can change the looks of some structures for free.</summary>
sealed class StructureSkins(Room room, Structures structures) : RoomSystem
{
    const int UnknownSkin = 1;

    public override void Start()
    {
        room.On(ClientMessageID.ClientBuildskinReq, Client_Buildskin_Req.Parser, (player, request) =>
        {
            var response = new Server_Buildskin_Rsp();
            if (room.Find(request.ObjId) is Structure structure)
                response.SkinId.Add(structure.Kind.Looks.Values);
            player.Send(ServerMessageID.ServerBuildskinRsp, response);
        }, fromGuests: false);
        room.On(ClientMessageID.ClientChangeBuildskinReq, Client_Change_Buildskin_Req.Parser, (player, request) =>
        {
            var structure = room.Find(request.ObjId) as Structure;
            // Comparing with true also covers null: if the id finds no structure, the result is
            // false and the reply carries UnknownSkin.
            bool exists = structure?.Kind.Looks.ContainsKey(request.SkinName) == true;
            if (exists)
            {
                // A new look means a new structure: the old one is removed first, then a copy of
                // its record is added that differs only in Look.
                structures.Remove(structure!);
                structures.Add(structure!.Record with { Look = request.SkinName });
            }
            player.Send(ServerMessageID.ServerChangeBuildskinRsp, new Server_Change_Buildskin_Rsp { ErrorCode = exists ? Done : UnknownSkin });
        }, fromGuests: false);
    }
}
