using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// Players make things out of others, one after the other. What somebody has made at a workbench once, he can make anywhere.
/// </summary>
sealed class Crafting : RoomSystem
{
    /// <summary>For each thing.</summary>
    const double Seconds = 1.5;

    /// <summary>So many may wait.</summary>
    const int MostWaiting = 40;

    /// <summary>So far one reaches to set something up.</summary>
    const float Reach = 4;

    readonly Room room;
    readonly Belongings belongings;
    readonly Structures structures;
    readonly Errands errands;

    /// <summary>What each player is making, and when the first of it is done.</summary>
    readonly Dictionary<Player, (Queue<Client_Manufacture_Req> Waiting, double Done)> works = [];

    public Crafting(Room room, Belongings belongings, Structures structures, Errands errands)
    {
        (this.room, this.belongings, this.structures, this.errands) = (room, belongings, structures, errands);
        room.On(ClientMessageID.ClientQueryRecipeStatusReq, Client_Query_Recipe_Status_Req.Parser, (player, _) => player.Send(
            ServerMessageID.ServerQueryRecipeStatusRsp,
            new Server_Query_Recipe_Status_Rsp { PermanentUnlockingStatus = { KnownTo(player) } }));
        room.On(ClientMessageID.ClientManufactureReq, Client_Manufacture_Req.Parser, Begin);
    }

    public override void Leave(Player player) => works.Remove(player);

    public override void Tick(double seconds)
    {
        room.ForEach(works.ToArray(), one =>
        {
            var (player, (waiting, done)) = one;
            if (done > room.Now)
                return;
            var request = waiting.Dequeue();
            if (waiting.Count > 0)
                works[player] = (waiting, room.Now + Seconds);
            else
                works.Remove(player);
            Answer(player, request, Make(player, request));
        });
    }

    static HashSet<string> KnownTo(Player player) => player.Role.Part<HashSet<string>>("recipes");

    static void Answer(Player player, Client_Manufacture_Req request, make_result result) => player.Send(
        ServerMessageID.ServerManufactureRsp, new Server_Manufacture_Rsp { RecipeName = request.RecipeName, Ret = (int)result });

    void Begin(Player player, Client_Manufacture_Req request)
    {
        if (!works.TryGetValue(player, out var work))
            works[player] = work = (new(), room.Now + Seconds);
        if (work.Waiting.Count < MostWaiting)
            work.Waiting.Enqueue(request);
        else
            Answer(player, request, make_result.MakeOtherError);
    }

    make_result Make(Player player, Client_Manufacture_Req request)
    {
        string name = request.RecipeName;
        if (Recipe.Of(name) is not { } recipe)
            return make_result.MakeOtherError;
        if (recipe.Science > structures.ScienceNear(player) && !KnownTo(player).Contains(name))
            return make_result.MakePrefabLocked;
        if (!belongings.Has(player, recipe.Needs))
            return make_result.MakeMaterialLack;
        Vector2? place = null;
        if (StructureKind.Exists(name))
        {
            place = player.IsGuest ? null : structures.RoomNear(name, new Vector2(request.X, request.Z) / 100);
            if (place is not { } free || Vector2.Distance(free, player.PositionAt(room.Now)) > Reach)
                return make_result.MakePosInvalid;
        }
        belongings.Take(player, recipe.Needs);
        if (place is { } found)
        {
            structures.SetUp(StructureRecord.At(name, found) with { By = player.Role.Card.RoleId });
            errands.Did(player, name, 1);
            player.SetAnimationState("build");
        }
        else
        {
            belongings.GiveOrDrop(player, name, recipe.Makes);
        }
        KnownTo(player).Add(name);
        return make_result.MakeSuccess;
    }
}
