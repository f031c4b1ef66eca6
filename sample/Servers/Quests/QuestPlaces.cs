using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>Places where quests start, or to which they lead. Clients report when the player is there.</summary>
sealed class QuestPlaces(Room room, Quests quests) : RoomSystem
{
    /// <summary>The client's code for accepting a quest at a place.</summary>
    const int AcceptQuest = 1;

    static readonly Dictionary<int, Place> places = Json.Table<Dictionary<int, Place>>("questplaces");

    public override void Start() =>
        room.On(ClientMessageID.ClientTaskAreaReq, Client_TaskArea_Req.Parser, (player, request) =>
        {
            if (!places.TryGetValue(request.Number, out var place)
                || Vector2.Distance(player.PositionAt(room.Now), new Vector2(place.X, place.Z)) > place.Reach)
                return;
            if (request.Ret != AcceptQuest)
                quests.AddProgress(player, place.Name, 1);
            else if (Quests.OfferedBy(player, place.Name) is { } offered)
                quests.Accept(player, offered);
        });

    /// <param name="Name">As in <see cref="Quest.Steps"/>.</param>
    /// <param name="Reach">The radius, larger than in the client's table: the server may not have received the latest position yet.</param>
    sealed record Place(string Name, float X, float Z, float Reach);
}
