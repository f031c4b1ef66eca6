using Tovrin;

namespace Servers;

/// <summary>What stands at home can be made better, one level after the other.</summary>
sealed class Workshops : RoomSystem
{
    /// <summary>Seconds that it takes. Clients show 2 at most.</summary>
    const double TimeOfWork = 1.5;

    readonly Room room;
    readonly Structures structures;
    readonly Belongings belongings;
    readonly List<(Player Player, uint Building, double End)> works = [];

    public Workshops(Room room, Structures structures, Belongings belongings)
    {
        (this.room, this.structures, this.belongings) = (room, structures, belongings);
        room.On(ClientMessageID.ClientUpgradeBuildingReq, Client_Upgrade_Building_Req.Parser,
            (player, request) => works.Add((player, request.ObjId, room.Now + TimeOfWork)), fromGuests: false);
    }

    /// <summary>As clients read it.</summary>
    enum Result
    {
        Done,
        NoSuchThing,
        TooLittle,
    }

    /// <summary>The scaffold behind which clients let their players work.</summary>
    public override IEnumerable<string> Preload() => ["generalstructure_level"];

    public override void Leave(Player player) => works.RemoveAll(work => work.Player == player);

    public override void Tick(double seconds)
    {
        while (works is [var next, ..] && next.End <= room.Now)
        {
            works.RemoveAt(0);
            Finish(next.Player, room.Find(next.Building) as Structure);
        }
    }

    void Finish(Player player, Structure? structure)
    {
        string kind = structure?.Record.Kind ?? "";
        player.Send(ServerMessageID.ServerUpgradeBuildingRsp, new Server_Upgrade_Building_Rsp
        {
            Ret = (int)Improve(player, structure), CurrPrefab = kind, NextPrefab = Plan.Of(kind)?.Next ?? "",
        });
    }

    /// <summary>What is in it stays there.</summary>
    Result Improve(Player player, Structure? structure)
    {
        if (structure == null || Plan.Of(structure.Record.Kind) is not { Next: not "" } plan)
            return Result.NoSuchThing;
        if (!belongings.Take(player, plan.Price))
            return Result.TooLittle;
        structures.TakeAway(structure);
        structures.SetUp(structure.Record with { Kind = plan.Next });

        // Other arrangements would look for what is no more.
        foreach (var layout in room.Record.Part<Layouts.Arrangements>("layouts").All)
        {
            int place = layout.Spots.FindIndex(spot => spot.Kind == structure.Record.Kind);
            if (place >= 0)
                layout.Spots[place] = layout.Spots[place] with { Kind = plan.Next };
        }
        return Result.Done;
    }
}
