using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>Places to which errands lead, or where they begin. The client says when its player is there.</summary>
sealed class Places : Subject
{
    const int Takes = 1;

    static readonly Dictionary<int, Place> places = Json.Table<Dictionary<int, Place>>("places");

    readonly Room room;
    readonly Errands errands;

    public Places(Room room, Errands errands)
    {
        (this.room, this.errands) = (room, errands);
        room.On(ClientMessageID.ClientTaskAreaReq, Client_TaskArea_Req.Parser, Arrive);
    }

    void Arrive(Player player, Client_TaskArea_Req request)
    {
        if (!places.TryGetValue(request.Number, out var place)
            || Vector2.Distance(player.PlaceAt(room.Now), new Vector2(place.X, place.Z)) > place.Reach)
            return;
        if (request.Ret != Takes)
            errands.Did(player, place.Name, 1);
        else if (Errands.OfferedBy(player, place.Name) is { } offered)
            errands.Take(player, offered);
    }

    /// <param name="Name">As errands call it.</param>
    /// <param name="Reach">A little farther than the client's own table says.</param>
    sealed record Place(string Name, float X, float Z, float Reach);
}
