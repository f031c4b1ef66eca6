using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>Places where quests start, or to which they lead. Clients report when the player is there.</summary>
sealed class QuestPlaces : RoomSystem
{
    /// <summary>The client's code for accepting a quest at a place.</summary>
    const int Takes = 1;

    /// <summary>How many seconds a report is checked again.</summary>
    const double MaxWait = 5;

    static readonly Dictionary<int, Place> places = Json.Table<Dictionary<int, Place>>("questplaces");

    readonly Room room;
    readonly Quests quests;

    /// <summary>
    /// Clients report an arrival only once, sometimes before the server has the player's new position. Such reports are checked again.
    /// </summary>
    readonly Dictionary<Player, (Client_TaskArea_Req Request, double Until)> pendingReports = [];

    public QuestPlaces(Room room, Quests quests)
    {
        (this.room, this.quests) = (room, quests);
        room.On(ClientMessageID.ClientTaskAreaReq, Client_TaskArea_Req.Parser, (player, request) =>
        {
            if (!Arrive(player, request))
                pendingReports[player] = (request, room.Now + MaxWait);
        });
    }

    public override void Leave(Player player) => pendingReports.Remove(player);

    public override void Tick(double seconds)
    {
        room.ForEach(pendingReports, report =>
        {
            var (player, (request, until)) = report;
            if (room.Now > until || Arrive(player, request))
                pendingReports.Remove(player);
        });
    }

    /// <returns>False if the player isn't there yet.</returns>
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
