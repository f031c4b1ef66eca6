using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>Players craft items and structures. Recipes that they have used at a workbench once can be crafted anywhere.</summary>
sealed class Crafting(Room room, Inventory inventory, Structures structures, Quests quests) : RoomSystem
{
    const double SecondsPerItem = 1.5;

    /// <summary>How far from the player a structure can be placed.</summary>
    const float Reach = 4;

    /// <summary>
    /// How far from the workbench a structure can be placed: players choose a place on the screen, and then walk there.
    /// </summary>
    const float WorkbenchRange = 15;

    /// <summary>The requests of each player, and when the first one is done.</summary>
    readonly Dictionary<Player, (Queue<Client_Manufacture_Req> Waiting, double Done)> queues = [];

    public override void Start()
    {
        room.On(ClientMessageID.ClientQueryRecipeStatusReq, Client_Query_Recipe_Status_Req.Parser, (player, _) => player.Send(
            ServerMessageID.ServerQueryRecipeStatusRsp,
            new Server_Query_Recipe_Status_Rsp { PermanentUnlockingStatus = { LearnedRecipesOf(player) } }));
        room.On(ClientMessageID.ClientManufactureReq, Client_Manufacture_Req.Parser, Enqueue);
    }

    public override void Leave(Player player) => queues.Remove(player);

    public override void Tick(double seconds)
    {
        room.ForEach(queues.ToArray(), entry =>
        {
            var (player, (waiting, done)) = entry;
            if (done > room.Now)
                return;
            var request = waiting.Dequeue();
            if (waiting.Count > 0)
                queues[player] = (waiting, room.Now + SecondsPerItem);
            else
                queues.Remove(player);
            SendResult(player, request, Make(player, request));
        });
    }

    static HashSet<string> LearnedRecipesOf(Player player) => player.Role.Part<HashSet<string>>("recipes");

    static void SendResult(Player player, Client_Manufacture_Req request, make_result result) => player.Send(
        ServerMessageID.ServerManufactureRsp, new Server_Manufacture_Rsp { RecipeName = request.RecipeName, Ret = (int)result });

    void Enqueue(Player player, Client_Manufacture_Req request)
    {
        if (!queues.TryGetValue(player, out var work))
            queues[player] = work = (new(), room.Now + SecondsPerItem);
        work.Waiting.Enqueue(request);
    }

    make_result Make(Player player, Client_Manufacture_Req request)
    {
        string name = request.RecipeName;
        if (Recipe.Of(name) is not { } recipe)
            return make_result.MakeOtherError;
        bool isStructure = StructureKind.Exists(name);
        int science = isStructure ? structures.ScienceNear(player, WorkbenchRange) : structures.ScienceNear(player);
        if (recipe.Science > science && !LearnedRecipesOf(player).Contains(name))
            return make_result.MakePrefabLocked;
        if (!inventory.Has(player, recipe.Needs))
            return make_result.MakeMaterialLack;
        Vector2? position = null;
        if (isStructure)
        {
            position = player.IsGuest ? null : structures.FindFreePlace(name, new Vector2(request.X, request.Z) / 100);
            if (position is not { } free || Vector2.Distance(free, player.PositionAt(room.Now)) > Reach)
                return make_result.MakePosInvalid;
        }
        inventory.Take(player, recipe.Needs);
        if (position is { } found)
        {
            structures.Add(StructureRecord.At(name, found) with { By = player.RoleId });
            quests.AddProgress(player, name, 1);
            player.SetAnimationState("build");
        }
        else
        {
            inventory.GiveOrDrop(player, name, recipe.Makes);
        }
        LearnedRecipesOf(player).Add(name);
        return make_result.MakeSuccess;
    }
}
