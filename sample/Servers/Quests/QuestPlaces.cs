using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>Places where quests start, or to which they lead. Clients report when the player is there.</summary>
sealed class QuestPlaces : RoomSystem
{
    const int Takes = 1;

    /// <summary>In seconds.</summary>
    const double MaxWait = 5;

    static readonly Dictionary<int, Place> places = Json.Table<Dictionary<int, Place>>("questplaces");

    readonly Room room;
    readonly Quests quests;

    /// <summary>Clients report it only once. If the player isn't there yet as far as the server knows, the report waits.</summary>
    readonly Dictionary<Player, (Client_TaskArea_Req Request, double Until)> early = [];

    public QuestPlaces(Room room, Quests quests)
    {
        (this.room, this.quests) = (room, quests);
        room.On(ClientMessageID.ClientTaskAreaReq, Client_TaskArea_Req.Parser, (player, request) =>
        {
            if (!Arrive(player, request))
                early[player] = (request, room.Now + MaxWait);
        });
    }

    public override void Leave(Player player) => early.Remove(player);

    public override void Tick(double seconds)
    {
        room.ForEach(early, waiting =>
        {
            var (player, (request, until)) = waiting;
            if (room.Now > until || Arrive(player, request))
                early.Remove(player);
        });
    }

    /// <returns>Whether the report is done with.</returns>
    bool Arrive(Player player, Client_TaskArea_Req request)
    {
        if (!places.TryGetValue(request.Number, out var place))
            return true;
        if (Vector2.Distance(player.PositionAt(room.Now), new Vector2(place.X, place.Z)) > place.Reach)
            return false;
        if (request.Ret != Takes)
            quests.AddProgress(player, place.Name, 1);
        else if (Quests.OfferedBy(player, place.Name) is { } offered)
            quests.Accept(player, offered);
        return true;
    }

    /// <param name="Name">As in <see cref="Quest.Steps"/>.</param>
    /// <param name="Reach">The radius, a little larger than in the client's table.</param>
    sealed record Place(string Name, float X, float Z, float Reach);
}
