using Tovrin;

namespace Servers;

/// <summary>What stands at home can be made better, one level after the other.</summary>
sealed class StructureUpgrades : RoomSystem
{
    /// <summary>Seconds that it takes. Clients show 2 at most.</summary>
    const double Duration = 1.5;

    readonly Room room;
    readonly Structures structures;
    readonly Inventory inventory;
    readonly List<(Player Player, uint Building, double End)> upgrades = [];

    public StructureUpgrades(Room room, Structures structures, Inventory inventory)
    {
        (this.room, this.structures, this.inventory) = (room, structures, inventory);
        room.On(ClientMessageID.ClientUpgradeBuildingReq, Client_Upgrade_Building_Req.Parser,
            (player, request) => upgrades.Add((player, request.ObjId, room.Now + Duration)), fromGuests: false);
    }

    /// <summary>As clients read it.</summary>
    enum Result
    {
        Done,
        NotFound,
        NotEnough,
    }

    /// <summary>The scaffold behind which clients let their players work.</summary>
    public override IEnumerable<string> Preload() => ["generalstructure_level"];

    public override void Leave(Player player) => upgrades.RemoveAll(work => work.Player == player);

    public override void Tick(double seconds)
    {
        while (upgrades is [var next, ..] && next.End <= room.Now)
        {
            upgrades.RemoveAt(0);
            Finish(next.Player, room.Find(next.Building) as Structure);
        }
    }

    void Finish(Player player, Structure? structure)
    {
        string kind = structure?.Record.Kind ?? "";
        player.Send(ServerMessageID.ServerUpgradeBuildingRsp, new Server_Upgrade_Building_Rsp
        {
            Ret = (int)Upgrade(player, structure), CurrPrefab = kind, NextPrefab = Plan.Of(kind)?.Next ?? "",
        });
    }

    /// <summary>What is in it stays there.</summary>
    Result Upgrade(Player player, Structure? structure)
    {
        if (structure == null || Plan.Of(structure.Record.Kind) is not { Next: not "" } plan)
            return Result.NotFound;
        if (!inventory.Take(player, plan.Price))
            return Result.NotEnough;
        structures.Remove(structure);
        structures.Add(structure.Record with { Kind = plan.Next });

        // Other arrangements would look for what is no more.
        foreach (var layout in room.Record.Part<Layouts.LayoutsRecord>("layouts").All)
        {
            int place = layout.Spots.FindIndex(spot => spot.Kind == structure.Record.Kind);
            if (place >= 0)
                layout.Spots[place] = layout.Spots[place] with { Kind = plan.Next };
        }
        return Result.Done;
    }
}
