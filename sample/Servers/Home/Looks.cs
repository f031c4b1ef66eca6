/*
 * Answers two requests from players who are not guests: one lists the looks of a structure's kind,
 * the other swaps the look by replacing the structure. Both handlers are registered on
 * construction.
 */
using Tovrin;

namespace Servers;

/// <summary>Some of what stands at home can look otherwise, for nothing.</summary>
sealed class Looks : RoomSystem
{
    const int Done = 0;
    const int NoSuchLook = 1;

    public Looks(Room room, Structures structures)
    {
        room.On(ClientMessageID.ClientBuildskinReq, Client_Buildskin_Req.Parser, (player, request) =>
        {
            var answer = new Server_Buildskin_Rsp();
            // An id that is unknown or belongs to something else leaves the list empty, but the
            // answer is still sent.
            if (room.Find(request.ObjId) is Structure structure)
                answer.SkinId.Add(structure.Kind.Looks.Values);
            player.Send(ServerMessageID.ServerBuildskinRsp, answer);
        }, fromGuests: false);
        room.On(ClientMessageID.ClientChangeBuildskinReq, Client_Change_Buildskin_Req.Parser, (player, request) =>
        {
            var structure = room.Find(request.ObjId) as Structure;
            bool exists = structure?.Kind.Looks.ContainsKey(request.SkinName) == true;
            if (exists)
            {
                // The old object stays readable after it is taken away, so its record can be
                // copied with only the look changed.
                structures.TakeAway(structure!);
                structures.SetUp(structure!.Record with { Look = request.SkinName });
            }
            player.Send(ServerMessageID.ServerChangeBuildskinRsp, new Server_Change_Buildskin_Rsp { ErrorCode = exists ? Done : NoSuchLook });
        }, fromGuests: false);
    }
}
