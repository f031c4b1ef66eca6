using Tovrin;

namespace Servers;

/// <summary>
/// The owner of a home raises its level by building a better house and paying for it. Higher levels allow more structures and land. The
/// owner must learn some plans before building from them.
/// </summary>
sealed class HomeLevel(Room room, Structures structures, Inventory inventory) : RoomSystem
{
    /// <summary>The requirements for each level, from the second.</summary>
    static readonly LevelRule[] rules = Json.Table<LevelRule[]>("homelevels");

    readonly HomeProgress progress = HomeProgress.Of(room);

    public override void Start()
    {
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

    /// <summary>The client's codes.</summary>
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

    /// <returns>False if something is missing, or if this is the highest level.</returns>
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

    /// <summary>A repeated request costs nothing.</summary>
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

    /// <param name="House">The kind of house that must stand at the home.</param>
    sealed record LevelRule(string House, Dictionary<string, int> Price);
}

sealed class HomeProgress
{
    public int Level { get; set; } = 1;

    /// <summary>The kinds of structures that the owner has learned to build.</summary>
    public HashSet<string> Learned { get; init; } = [];

    public static HomeProgress Of(Room room) => room.Record.Part<HomeProgress>("progress");
}
