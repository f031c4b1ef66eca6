using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>Places where quests start, or to which they lead.</summary>
sealed class QuestPlaces(Room room, Quests quests) : RoomSystem
{
    /// <summary>The client's code for accepting a quest at a place.</summary>
    const int AcceptQuest = 1;

    /// <summary>By name, as in <see cref="Quest.Goals"/>.</summary>
    static readonly Dictionary<string, Place> places = Json.Table<Dictionary<string, Place>>("questplaces");

    readonly IntervalTimer timer = new(0.5);

    public override void Start() =>
        room.On(ClientMessageID.ClientTaskAreaReq, Client_TaskArea_Req.Parser, (player, request) =>
        {
            var (name, place) = places.FirstOrDefault(place => place.Value.Id == request.Number);
            if (request.Ret == AcceptQuest && place != null && IsAt(player, place) && Quests.OfferedBy(player, name) is { } offered)
                quests.Accept(player, offered);
        });

    /// <summary>Clients only report places of active quests, but players may have been there earlier.</summary>
    public override void Tick(double seconds)
    {
        if (!timer.IsDue(seconds))
            return;
        room.ForEach(room.Players, player =>
        {
            foreach (var (name, place) in places)
            {
                if (IsAt(player, place))
                    quests.Reach(player, name);
            }
        });
    }

    bool IsAt(Player player, Place place) => Vector2.Distance(player.PositionAt(room.Now), new Vector2(place.X, place.Z)) <= place.Reach;

    /// <param name="Id">The id in the client's table.</param>
    /// <param name="Reach">The radius, larger than in the client's table: the server may not have received the latest position yet.</param>
    sealed record Place(int Id, float X, float Z, float Reach);
}
