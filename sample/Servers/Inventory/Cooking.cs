using Tovrin;

namespace Servers;

/// <summary>What lies in an open pot is cooked when a player says so. Later the meal lies there.</summary>
sealed class Cooking : Subject
{
    readonly Room room;
    readonly Belongings belongings;
    readonly Structures structures;

    public Cooking(Room room, Belongings belongings, Structures structures)
    {
        (this.room, this.belongings, this.structures) = (room, belongings, structures);
        room.On(ClientMessageID.ClientAddIngredientsReq, Client_Add_Ingredients_Req.Parser, (player, request) => player.Send(
            ServerMessageID.ServerAddIngredientsRsp, new Server_Add_Ingredients_Rsp { RecipeId = Cook(player, request.PotId) }));
    }

    public override void Live(double seconds)
    {
        foreach (var pot in structures.All)
        {
            if (pot.Record.Meal is not { } meal || meal.Ready > room.Now)
                continue;
            belongings.Fill(pot.Bag, new Stack { Kind = meal.Dish, Count = meal.Portions });
            Become(pot, null);
        }
    }

    /// <returns>The number of the dish; 0 when nothing becomes of it.</returns>
    int Cook(Player player, int number)
    {
        if (belongings.Of(player).Opened is not { Owner: Structure { Kind.Busy: not "", Record.Meal: null } pot } bag
            || pot.Number != number || Dish.Of(bag) is not ({ } name, { } dish))
            return 0;
        int portions = Math.Min(dish.PortionsIn(bag), Good.Of(name).Stack);
        foreach (var (kind, count) in dish.Needs)
            bag.Take(kind, count * portions);
        Become(pot, new MealRecord(name, portions, room.Now + dish.Seconds));
        belongings.Changed(bag);
        return dish.Number;
    }

    static void Become(Structure pot, MealRecord? meal)
    {
        pot.Record.Meal = meal;
        pot.TellChange();
    }
}

/// <summary>What is in a pot on the fire.</summary>
/// <param name="Ready">When it is done, as <see cref="Room.Now"/>.</param>
sealed record MealRecord(string Dish, int Portions, double Ready);
