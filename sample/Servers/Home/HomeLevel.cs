using Tovrin;

namespace Servers;

/// <summary>
/// A home gets on, level by level, when a better house stands there and its owner pays for it. He may build more then, and open
/// land that is farther away. Some plans he has to learn first.
/// </summary>
sealed class HomeLevel : RoomSystem
{
    /// <summary>For each level after the first.</summary>
    static readonly LevelRule[] rules = Json.Table<LevelRule[]>("homelevels");

    readonly Structures structures;
    readonly Inventory inventory;
    readonly HomeProgress progress;

    public HomeLevel(Room room, Structures structures, Inventory inventory)
    {
        (this.structures, this.inventory) = (structures, inventory);
        progress = HomeProgress.Of(room);
        room.On(ClientMessageID.ClientHomeLvUp, Client_Home_LvUp.Parser, (player, _) =>
        {
            if (LevelUp(player))
                room.Save();
            SendLevel(player);
        }, fromGuests: false);
        room.On(ClientMessageID.ClientUnLockHomeRecipeReq, Client_UnLock_Home_Recipe_Req.Parser, (player, request) =>
        {
            var result = Learn(player, request.Blueprint);
            if (result == Result.Done)
                room.Save();
            player.Send(ServerMessageID.ServerUnLockHomeRecipeRsp,
                new Server_UnLock_Home_Recipe_Rsp { Ret = (int)result, Blueprint = request.Blueprint });
        }, fromGuests: false);
    }

    /// <summary>As clients read it.</summary>
    enum Result
    {
        Done,
        NotFound,
        NotEnough,
    }

    public override void Enter(Player player)
    {
        SendLevel(player);
        player.Send(ServerMessageID.ServerAllHomeUnlockRecipe, new Server_ALL_Home_Unlock_Recipe { RecipeName = { progress.Learned } });
    }

    /// <returns>False when that takes more, or there is no higher level.</returns>
    bool LevelUp(Player player)
    {
        if (progress.Level > rules.Length)
            return false;
        var next = rules[progress.Level - 1];
        if (structures.Find(next.House) == null || !inventory.Take(player, next.Price))
            return false;
        progress.Level++;
        return true;
    }

    /// <summary>A request that comes twice costs once.</summary>
    Result Learn(Player player, string kind)
    {
        if (Plan.Of(kind) is not { Lesson: > 0 } plan)
            return Result.NotFound;
        if (progress.Learned.Contains(kind))
            return Result.Done;
        if (!inventory.Take(player, "gold", plan.Lesson))
            return Result.NotEnough;
        player.SetAnimationState("trade");
        progress.Learned.Add(kind);
        return Result.Done;
    }

    void SendLevel(Player player) => player.Send(ServerMessageID.ServerHomeLevel, new Server_Home_Level
    {
        Homelv = progress.Level,
        CorebuildingId = progress.Level == 1 ? 0 : (int)Plan.Of(rules[progress.Level - 2].House)!.Id,
    });

    /// <param name="House">It has to stand there.</param>
    sealed record LevelRule(string House, Dictionary<string, int> Price);
}

/// <summary>How far a home has come.</summary>
sealed class HomeProgress
{
    public int Level { get; set; } = 1;

    /// <summary>Kinds whose plans its owner has learned.</summary>
    public HashSet<string> Learned { get; init; } = [];

    public static HomeProgress Of(Room room) => room.Record.Part<HomeProgress>("progress");
}
