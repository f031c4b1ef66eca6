using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>The land of a home. Its owner unlocks one square after the other. Nobody can walk or build outside these squares.</summary>
sealed class Areas(Room room, Inventory inventory) : RoomSystem
{
    readonly HashSet<int> openAreas = room.Record.Part<HashSet<int>>("areas");

    public override void Start()
    {
        openAreas.UnionWith(Rules.Open);
        room.IsPlayable = IsOpen;
        room.On(ClientMessageID.ClientHomeMapUnlock, Client_HomeMap_Unlock.Parser, (player, request) => player.Send(
            ServerMessageID.ServerHomeMapUnlock,
            new Server_HomeMap_Unlock { Mapidx = request.Mapidx, Succ = Open(player, request.Mapidx) ? Done : Rejected }),
            fromGuests: false);
    }

    static AreaRules Rules => AreaRules.Instance;

    /// <summary>Positions exactly on the border of the open land count as open, too.</summary>
    public bool IsOpen(Vector2 position)
    {
        const float borderWidth = 0.02f;
        return openAreas.Contains(Rules.At(position - new Vector2(borderWidth)))
            || openAreas.Contains(Rules.At(position + new Vector2(borderWidth)));
    }

    public override void Enter(Player player) =>
        player.Send(ServerMessageID.ServerUnlockMapList, new Server_UnlockMapList { Unlockmaplist = { openAreas.Order() } });

    /// <summary>Unlocks a square. A repeated request costs nothing.</summary>
    bool Open(Player player, int area)
    {
        if (openAreas.Contains(area))
            return true;
        if (area < 1 || area > Rules.SquareCount || !openAreas.Any(other => Rules.AreNeighbours(area, other)))
            return false;
        var ring = Rules.RingOf(area);
        if (HomeProgress.Of(room).Level < ring.Level || !inventory.Take(player, ring.Price))
            return false;
        openAreas.Add(area);
        room.Save();
        foreach (var guest in room.Players.Where(other => other != player))
            guest.Send(ServerMessageID.ServerHomeMapUnlock, new Server_HomeMap_Unlock { Mapidx = area, Succ = Done });
        return true;
    }
}
