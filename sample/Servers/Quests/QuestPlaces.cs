using System.Numerics;

namespace Servers;

/// <summary>
/// Places where quests start, or to which they lead. Clients only report those of active quests, but players may have been there earlier.
/// </summary>
sealed class QuestPlaces(Room room, Quests quests) : RoomSystem
{
    /// <summary>By name, as in <see cref="Quest.Goals"/>.</summary>
    static readonly Dictionary<string, Place> places = Json.Table<Dictionary<string, Place>>("questplaces");

    readonly IntervalTimer timer = new(0.5);

    public override void Tick(double seconds)
    {
        if (!timer.IsDue(seconds))
            return;
        room.ForEach(room.Players, player =>
        {
            foreach (var (name, place) in places)
            {
                if (player.DistanceTo(new Vector2(place.X, place.Z), room.Now) > place.Size / 2)
                    continue;
                quests.Reach(player, name);
                if (Quests.OfferedBy(player, name) is { } offered)
                    quests.Accept(player, offered, begun: 0);
            }
        });
    }

    /// <param name="Size">The diameter.</param>
    sealed record Place(float X, float Z, float Size);
}
