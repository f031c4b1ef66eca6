/*
 * Keeps an entry for each player who is lying down and pairs it with the sleeper count of the
 * realm's clock. LieDown adds the entry, Tick works on it, and Wake removes it when the player is
 * struck, leaves, walks or sees the morning. Entry and count have to change together, or the count
 * drifts away from the real number of sleepers.
 */
using Tovrin;

namespace Servers;

/// <summary>Players who sleep in a bed get up healthy and hungry. When everybody in the world is asleep, the night is skipped.</summary>
sealed class Beds(Room room, PlayerActions actions, Vitals vitals, Seats seats) : RoomSystem
{
    /// <summary>In seconds.</summary>
    const double TimeToRest = 4;

    // Text ids in the client's tables.
    const int SleepersMessage = 85014;
    const int RestedMessage = 85027;
    const int TakenMessage = 85043;

    static readonly Meal sleepEffects = new(Hunger: -8, Health: 60, Mind: 100);

    readonly Dictionary<Player, Sleep> sleepers = [];

    public override void Start()
    {
        actions.On(Com_Actions.Sleepin, (player, bed, _) => LieDown(player, bed));
        vitals.Struck += Wake;
    }

    public override void Leave(Player player) => Wake(player);

    public override void Tick(double seconds)
    {
        // Goes through a copy, because Wake removes entries during the loop.
        room.ForEach(sleepers.ToArray(), entry =>
        {
            var (player, sleep) = entry;
            bool hasWalked = player.Walk.Since > sleep.Since;
            if (hasWalked)
            {
                Wake(player);
                return;
            }
            if (room.Now < sleep.Since + TimeToRest)
                return;
            // Ticks go on while others are still awake; the flag limits the effects to one time
            // per sleep.
            if (!sleep.IsRested)
                vitals.Apply(player, sleepEffects);
            sleep.IsRested = true;
            // As long as this is false, the player stays down and the next tick asks again.
            bool isDay = room.Realm.Clock.SkipNight(room.Realm.PlayersOnline.Count(), DayAndWeather.Morning);
            if (!isDay)
                return;
            Wake(player);
            player.ShowMessage(RestedMessage);
            seats.GetUp(player);
            Seats.PlayLoop(player, "idle_loop");
        });
    }

    bool LieDown(Player player, Entity bed)
    {
        if (sleepers.ContainsKey(player))
            return true;
        // Array.IndexOf gives the first place that holds 0, or -1 if there is none.
        if (bed is not Structure { Sitters: { Length: > 0 } places })
        {
            Seats.PlayLoop(player, "sit_loop"); // Tents have no visible bed. They have room for everybody.
        }
        else if (!seats.Take(player, bed, Array.IndexOf(places, 0u), "sleep_loop"))
        {
            player.ShowMessage(TakenMessage);
            return false;
        }
        player.SetAnimationState("sleep");
        sleepers[player] = new Sleep { Since = room.Now };
        var (asleep, all) = (room.Realm.Clock.SetAsleep(isAsleep: true), room.Realm.PlayersOnline.Count());
        double now = room.Realm.Clock.Now;
        // It is night while the next morning is still ahead.
        bool isNight = DayAndWeather.Morning(now) > now;
        if (isNight && asleep < all)
        {
            foreach (var other in room.Realm.PlayersInRooms)
                other.ShowMessage(SleepersMessage, $"{asleep}", $"{all}");
        }
        return true;
    }

    void Wake(Player player)
    {
        // Remove is false for somebody who isn't asleep, so Struck and Leave can pass any player
        // here without lowering the count twice.
        if (sleepers.Remove(player))
            room.Realm.Clock.SetAsleep(isAsleep: false);
    }

    sealed class Sleep
    {
        public required double Since { get; init; }

        public bool IsRested { get; set; }
    }
}
