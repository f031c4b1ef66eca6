using Tovrin;

namespace Servers;

/// <summary>Players craft items and structures. Recipes that they have used at a workbench once can be crafted anywhere.</summary>
sealed class Crafting(
    Room room, PlayerMovement movement, Inventory inventory, Structures structures, Quests quests) : RoomSystem
{
    /// <summary>The requests of each player, and when the first one is done.</summary>
    readonly Dictionary<Player, (Queue<Client_Manufacture_Req> Waiting, double Done)> queues = [];

    /// <summary>
    /// The recipes of structures that players have chosen at a workbench. They can build them elsewhere, because they choose a place on the
    /// screen and then walk there, even after a lost connection.
    /// </summary>
    readonly HashSet<(ulong Role, string Recipe)> chosenRecipes = [];

    public override void Start()
    {
        room.On(ClientMessageID.ClientQueryRecipeStatusReq, Client_Query_Recipe_Status_Req.Parser, (player, _) => player.Send(
            ServerMessageID.ServerQueryRecipeStatusRsp,
            new Server_Query_Recipe_Status_Rsp { PermanentUnlockingStatus = { LearnedRecipesOf(player) } }));
        room.On(ClientMessageID.ClientPreManufactureReq, Client_PreManufacture_Req.Parser, (player, request) =>
        {
            if (Recipe.Of(request.RecipeName) is { } recipe && IsKnown(player, request.RecipeName, recipe))
                chosenRecipes.Add((player.RoleId, request.RecipeName));
        });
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
                queues[player] = (waiting, room.Now + Limits.Instance.CraftingSeconds);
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
            queues[player] = work = (new(), room.Now + Limits.Instance.CraftingSeconds);
        work.Waiting.Enqueue(request);
    }

    /// <summary>Whether the player has used the recipe before, or can learn it here.</summary>
    bool IsKnown(Player player, string name, Recipe recipe) =>
        LearnedRecipesOf(player).Contains(name) || recipe.Science <= structures.ScienceNear(player);

    make_result Make(Player player, Client_Manufacture_Req request)
    {
        string name = request.RecipeName;
        if (Recipe.Of(name) is not { } recipe)
            return make_result.MakeOtherError;
        if (!chosenRecipes.Contains((player.RoleId, name)) && !IsKnown(player, name, recipe))
            return make_result.MakePrefabLocked;
        if (!inventory.Has(player, recipe.Needs))
            return make_result.MakeMaterialLack;
        bool isStructure = StructureKind.Exists(name);
        if (isStructure && (player.IsGuest || !structures.CanBuild(player, name, request.X, request.Z)))
            return make_result.MakePosInvalid;
        inventory.Take(player, recipe.Needs);
        if (isStructure)
        {
            structures.Build(new StructureRecord(name, 0, 0) { By = player.RoleId }, request.X, request.Z, request.Direction);
            movement.MoveAside(player); // Others can walk through it.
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
