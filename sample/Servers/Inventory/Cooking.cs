using Tovrin;

namespace Servers;

/// <summary>
/// Players fill a pot and start cooking; later, the meal is in the pot. Looms, forges and drying racks work in the same way.
/// </summary>
sealed class Cooking(Room room, Inventory inventory, Structures structures, Quests quests) : RoomSystem
{
    /// <summary>What each player's client knows about the open pot: the dish, and the seconds until it is ready.</summary>
    readonly Dictionary<Player, (uint Pot, string Food, int Seconds)> forecasts = [];

    /// <summary>Unlike <see cref="Room.Now"/>, it doesn't stand still while the cook is inside the house or in the valley.</summary>
    double Now => room.Realm.Clock.Now;

    public override void Start()
    {
        structures.Opened += player => forecasts.Remove(player); // Clients forget the dish, even if it is the same pot again.
        room.On(ClientMessageID.ClientAddIngredientsReq, Client_Add_Ingredients_Req.Parser, (player, request) => player.Send(
            ServerMessageID.ServerAddIngredientsRsp, new Server_Add_Ingredients_Rsp { RecipeId = Cook(player, request.PotId) }));
    }

    public override void Leave(Player player) => forecasts.Remove(player);

    public override void Tick(double seconds)
    {
        room.ForEach(room.Players, UpdateForecast);
        room.ForEach(structures.All, pot =>
        {
            if (pot.Record.Meal is not { } meal || meal.Ready > Now)
                return;
            inventory.Fill(pot.Bag, meal.Serve());
            SetMeal(pot, null);
            pot.SetAnimationState("done");
            quests.AddProgress(meal.By, meal.Dish, meal.Portions);
        });
    }

    /// <returns>The id of the dish that the pot is making; 0 if the ingredients don't make any.</returns>
    int Cook(Player player, int potId)
    {
        if (inventory.BagsOf(player).Opened is not { Owner: Structure { Kind.MakesDishes: true } pot } bag || pot.Id != potId)
            return 0;
        if (pot.Record.Meal is { } meal)
            return (int)ItemKind.OfSaved(meal.Dish).Id;
        if (Dish.Of(pot) is not { Cook: { } dish } food)
            return 0;
        int portions = Math.Min(dish.PortionsIn(bag), food.Stack);
        foreach (var (kind, count) in dish.Needs)
            bag.Take(kind, count * portions);
        SetMeal(pot, new MealRecord(food.Name, portions, Now + dish.Seconds, player.RoleId));
        inventory.SendChanges(bag);
        pot.SetAnimationState("work");
        return (int)food.Id;
    }

    void UpdateForecast(Player player)
    {
        if (inventory.BagsOf(player).Opened?.Owner is not Structure { Kind.MakesDishes: true } pot)
        {
            forecasts.Remove(player);
            return;
        }
        var meal = pot.Record.Meal;
        var forecast = (pot.Id, Food: meal?.Dish ?? Dish.Of(pot)?.Name ?? "", Seconds: meal == null ? 0 : (int)Math.Ceiling(meal.Ready - Now));
        var previous = forecasts.GetValueOrDefault(player);
        if (previous == forecast)
            return;
        forecasts[player] = forecast;
        player.Send(ServerMessageID.ServerPropChange, CharacterAppearance.Change(pot, (Tovrin.ValueType.PropSullbeckCookCurrent, forecast.Seconds)));
        if ((previous.Food ?? "") != forecast.Food)
            player.Send(ServerMessageID.ServerCookForecast, new Server_Cook_Forecast { Food = forecast.Food, ObjId = (int)pot.Id });
    }

    static void SetMeal(Structure pot, MealRecord? meal)
    {
        pot.Record.Meal = meal;
        pot.SendChange();
    }
}

/// <summary>A dish that is being cooked.</summary>
/// <param name="Ready">When it is ready, see <see cref="WorldClock.Now"/>.</param>
/// <param name="By">The character who cooks it.</param>
sealed record MealRecord(string Dish, int Portions, double Ready, ulong By = 0)
{
    /// <returns>The meal, which belongs to the cook.</returns>
    public Stack Serve() => new() { Kind = Dish, Count = Portions, By = By };
}
