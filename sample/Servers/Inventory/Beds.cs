using Tovrin;

namespace Servers;

/// <summary>
/// Who lies down in a bed of his own gets up well again, and hungry. The night is over when all sleep who are in the world.
/// </summary>
sealed class Beds : RoomSystem
{
    /// <summary>Seconds that it takes.</summary>
    const double Nap = 4;

    const int Awaited = 85014;

    static readonly Meal rest = new(Hunger: -8, Health: 60, Mind: 100);

    readonly Room room;
    readonly Vitals vitals;
    readonly Seats seats;

    readonly Dictionary<Player, Sleep> sleepers = [];

    /// <summary>Of the last night, by its end: so many slept at once, as the others have heard.</summary>
    (double Morning, int Asleep) told;

    public Beds(Room room, Deeds deeds, Vitals vitals, Seats seats)
    {
        (this.room, this.vitals, this.seats) = (room, vitals, seats);
        deeds.On(Com_Actions.Sleepin, (player, bed, _) => LieDown(player, bed));
        vitals.Suffered += Wake;
    }

    public override void Leave(Player player) => Wake(player);

    public override void Tick(double seconds)
    {
        room.ForEach(sleepers.ToArray(), one =>
        {
            var (player, sleep) = one;
            if (player.Walk.Since > sleep.Since)
            {
                Wake(player);
                return;
            }
            if (room.Now < sleep.Since + Nap)
                return;
            if (!sleep.IsRested)
                vitals.Feed(player, rest);
            sleep.IsRested = true;
            if (!room.Realm.Days.Sleep(Hours.Morning))
                return;
            Wake(player);
            seats.GetUp(player);
            Loop(player, "idle_loop");
        });
    }

    /// <summary>In a tent there is no bed to be seen in.</summary>
    bool LieDown(Player player, Entity bed)
    {
        if (player.IsGuest)
            return false;
        Wake(player);
        player.SetAnimationState("sleep");
        sleepers[player] = new Sleep { Since = room.Now };
        var (asleep, all) = room.Realm.Days.Lie(down: true);
        double now = room.Realm.Days.Now;
        var news = (Hours.Morning(now), asleep);
        if (asleep < all && news.Item1 > now && news.CompareTo(told) > 0)
        {
            told = news;
            TellOthers(asleep, all);
        }
        if (!seats.Take(player, bed, 0, "sleep_loop"))
            Loop(player, "sit_loop");
        return true;
    }

    void Wake(Player player)
    {
        if (sleepers.Remove(player))
            room.Realm.Days.Lie(down: false);
    }

    /// <summary>Who is up hears that somebody waits for the morning.</summary>
    void TellOthers(int asleep, int all)
    {
        var notice = new Server_Toast_Ntf
        {
            ToastId = Awaited, Para = { new ChatPara { Value = $"{asleep}" }, new ChatPara { Value = $"{all}" } },
        };
        foreach (var player in room.Players)
            player.Send(ServerMessageID.ServerToastNtf, notice);
    }

    static void Loop(Player player, string animation) => player.Broadcast(
        ServerMessageID.ServerAnimStatePlay,
        new Server_AnimState_Play { ObjId = player.Id, Animname = animation, Isloop = true });

    sealed class Sleep
    {
        public required double Since { get; init; }

        public bool IsRested { get; set; }
    }
}
