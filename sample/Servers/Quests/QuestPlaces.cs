using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>Places where quests start, or to which they lead. Clients report when the player is there.</summary>
sealed class QuestPlaces(Room room, Quests quests) : RoomSystem
{
    /// <summary>The client's code for accepting a quest at a place.</summary>
    const int AcceptQuest = 1;

    /// <summary>By name, as in <see cref="Quest.Goals"/>.</summary>
    static readonly Dictionary<string, Place> places = Json.Table<Dictionary<string, Place>>("questplaces");

    public override void Start() =>
        room.On(ClientMessageID.ClientTaskAreaReq, Client_TaskArea_Req.Parser, (player, request) =>
        {
            var (name, place) = places.FirstOrDefault(place => place.Value.Id == request.Number);
            if (place == null || Vector2.Distance(player.PositionAt(room.Now), new Vector2(place.X, place.Z)) > place.Reach)
                return;
            if (request.Ret != AcceptQuest)
                quests.AddProgress(player, name, 1);
            else if (Quests.OfferedBy(player, name) is { } offered)
                quests.Accept(player, offered);
        });

    /// <param name="Id">The id in the client's table.</param>
    /// <param name="Reach">The radius, larger than in the client's table: the server may not have received the latest position yet.</param>
    sealed record Place(int Id, float X, float Z, float Reach);
}
