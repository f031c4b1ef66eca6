using Tovrin;

namespace Servers;

/// <summary>Owners can upgrade some structures, one level at a time.</summary>
sealed class StructureUpgrades(Room room, Structures structures, Inventory inventory) : RoomSystem
{
    /// <summary>How many seconds an upgrade takes. Clients animate it for at most 2.</summary>
    const double Duration = 1.5;

    readonly List<(Player Player, uint Building, double End)> upgrades = [];

    public override void Start()
    {
        room.On(ClientMessageID.ClientUpgradeBuildingReq, Client_Upgrade_Building_Req.Parser,
            (player, request) => upgrades.Add((player, request.ObjId, room.Now + Duration)), fromGuests: false);
    }

    /// <summary>The client's codes.</summary>
    enum Result
    {
        Done,
        NotFound,
        NotEnough,
    }

    /// <summary>The scaffold that clients show around the structure.</summary>
    public override IEnumerable<string> Preload() => ["generalstructure_level"];

    public override void Leave(Player player) => upgrades.RemoveAll(upgrade => upgrade.Player == player);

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

    /// <summary>Replaces the structure by its next level, which keeps the contents.</summary>
    Result Upgrade(Player player, Structure? structure)
    {
        if (structure == null || Plan.Of(structure.Record.Kind) is not { Next: not "" } plan)
            return Result.NotFound;
        if (!inventory.Take(player, plan.Price))
            return Result.NotEnough;
        structures.Remove(structure);
        structures.Add(structure.Record with { Kind = plan.Next });

        // Saved layouts find structures by their kind, so they must contain the new kind.
        foreach (var layout in room.Record.Part<Layouts.LayoutsRecord>("layouts").All)
        {
            int index = layout.Spots.FindIndex(spot => spot.Kind == structure.Record.Kind);
            if (index >= 0)
                layout.Spots[index] = layout.Spots[index] with { Kind = plan.Next };
        }
        return Result.Done;
    }
}
