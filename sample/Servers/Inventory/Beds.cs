using Tovrin;

namespace Servers;

/// <summary>
/// Who lies down in a bed of his own gets up well again, and hungry. The night is over then, unless somebody else is awake in it.
/// </summary>
sealed class Beds : Subject
{
    /// <summary>Seconds that it takes.</summary>
    const double Nap = 4;

    static readonly Meal rest = new(Hunger: -15, Health: 60, Mind: 100);

    readonly Room room;
    readonly Vitals vitals;
    readonly Seats seats;

    /// <summary>Who lies there, and since when.</summary>
    readonly Dictionary<Player, double> sleepers = [];

    public Beds(Room room, Deeds deeds, Vitals vitals, Seats seats)
    {
        (this.room, this.vitals, this.seats) = (room, vitals, seats);
        deeds.On(Com_Actions.Sleepin, (player, bed, _) => LieDown(player, bed));
        vitals.Suffered += player => sleepers.Remove(player);
    }

    public override void Leave(Player player) => sleepers.Remove(player);

    public override void Live(double seconds)
    {
        foreach (var (player, since) in sleepers.ToArray())
        {
            if (player.Walk.Since <= since && room.Now < since + Nap)
                continue;
            sleepers.Remove(player);
            if (player.Walk.Since > since)
                continue;
            seats.GetUp(player);
            Loop(player, "idle_loop");
            vitals.Feed(player, rest);
            room.Realm.Days.Sleep(Hours.Morning);
        }
    }

    /// <summary>In a tent there is no bed to be seen in.</summary>
    bool LieDown(Player player, Thing bed)
    {
        if (player.IsGuest)
            return false;
        sleepers[player] = room.Now;
        if (!seats.Take(player, bed, 0, "sleep_loop"))
            Loop(player, "sit_loop");
        return true;
    }

    static void Loop(Player player, string animation) => player.TellAll(
        ServerMessageID.ServerAnimStatePlay,
        new Server_AnimState_Play { ObjId = player.Number, Animname = animation, Isloop = true });
}
