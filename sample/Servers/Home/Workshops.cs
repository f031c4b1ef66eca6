using Tovrin;

namespace Servers;

/// <summary>What stands at home can be made better, one level after the other.</summary>
sealed class Workshops : Subject
{
    readonly Structures structures;
    readonly Belongings belongings;

    public Workshops(Room room, Deeds deeds, Structures structures, Belongings belongings)
    {
        (this.structures, this.belongings) = (structures, belongings);

        // Clients offer the action, and show the price before they ask for it.
        deeds.On(Com_Actions.Upgrade, (player, thing, _) => Improve(player, thing as Structure) == Result.Done);
        room.On(ClientMessageID.ClientUpgradeBuildingReq, Client_Upgrade_Building_Req.Parser, (player, request) =>
        {
            var structure = room.Find(request.ObjId) as Structure;
            var result = Improve(player, structure);
            string next = Plan.Of(structure?.Record.Kind ?? "")?.Next ?? "";
            player.Send(ServerMessageID.ServerUpgradeBuildingRsp, new Server_Upgrade_Building_Rsp
            {
                Ret = (int)result, CurrPrefab = structure?.Record.Kind ?? "", NextPrefab = next,
            });
        }, fromGuests: false);
    }

    /// <summary>As clients read it.</summary>
    enum Result
    {
        Done,
        NoSuchThing,
        TooLittle,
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
        return Result.Done;
    }
}
