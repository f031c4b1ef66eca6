/*
 * Tracks the running buffs of each player in a room. Give starts or restarts one, Tick applies its
 * health changes and ends it when its time is up, and Combat reads the two factors when it works
 * out damage. Enter must run before Give, End or the factors, since it creates the player's list.
 * Between rooms, only the seconds left are kept, in the player's role, and Enter starts the buffs
 * anew from them.
 */
using Tovrin;

namespace Servers;

/// <summary>Temporary effects on players, good and bad.</summary>
/// <param name="temperature">Null in rooms without weather.</param>
sealed class Buffs(Room room, Vitals vitals, Temperature? temperature) : RoomSystem
{
    static readonly Dictionary<string, BuffKind> kinds = Json.Table<Dictionary<string, BuffKind>>("buffs");

    readonly Dictionary<Player, List<Buff>> buffs = [];
    readonly IntervalTimer temperatureTimer = new(1);
    int lastId;

    /// <summary>Starts a buff or restarts it.</summary>
    public void Give(Player player, string name) => Give(player, name, kinds[name].Seconds);

    /// <param name="seconds">0 if it has no end.</param>
    void Give(Player player, string name, double seconds)
    {
        var buff = buffs[player].Find(buff => buff.Name == name);
        bool isNew = buff == null;
        if (buff == null)
            buffs[player].Add(buff = new Buff(name, ++lastId));
        // Infinity is never before the current time, so an endless buff doesn't expire. A restart
        // leaves Next as it is, so health changes keep their rhythm.
        buff.Ends = seconds == 0 ? double.PositiveInfinity : room.Now + seconds;
        if (isNew)
            player.Broadcast(ServerMessageID.ServerAddBuff, new Server_Add_Buff { ObjId = player.Id, Buff = Describe(buff) });
        else
            player.Send(ServerMessageID.ServerUpdateBuff, new Server_Update_Buff { Buff = Describe(buff) });
    }

    public void End(Player player, string name)
    {
        if (buffs[player].Find(buff => buff.Name == name) is { } buff)
            End(player, buff);
    }

    /// <returns>The id in the client's table.</returns>
    public static int RowOf(string name) => kinds[name].Row;

    /// <summary>
    /// The factors multiply: 0.5 and 1.5 give 0.75, and no buffs give 1.
    /// </summary>
    public float DamageTakenFactor(Player player) => buffs[player].Aggregate(1f, (factor, buff) => factor * buff.Kind.Pain);

    public float DamageFactor(Player player) => buffs[player].Aggregate(1f, (factor, buff) => factor * buff.Kind.Strength);

    public override void Describe(Player player, Common_Creature figure) =>
        figure.Buffs.Add(buffs.GetValueOrDefault(player, []).Select(Describe));

    /// <summary>Temporary buffs continue in the next room. Permanent ones belong to a dungeon, which gives them again.</summary>
    public override void Enter(Player player)
    {
        buffs[player] = [];
        // Names that the table lacks are skipped, because Give would throw on them.
        foreach (var (name, seconds) in RemainingSecondsOf(player).Where(static left => kinds.ContainsKey(left.Key)))
            Give(player, name, seconds);
    }

    public override void Leave(Player player)
    {
        if (!buffs.Remove(player, out var current))
            return;
        var remaining = RemainingSecondsOf(player);
        remaining.Clear();
        // The end must lie strictly ahead: Give would take a remainder of 0 for a buff without
        // end.
        foreach (var buff in current.Where(buff => buff.Ends > room.Now && buff.Kind.Seconds > 0))
            remaining[buff.Name] = buff.Ends - room.Now;
    }

    public override void Tick(double seconds)
    {
        if (temperatureTimer.IsDue(seconds))
            room.ForEach(room.Players.Where(static player => !player.IsGhost), ApplyTemperature);
        room.ForEach(buffs, entry =>
        {
            // A copy, because UpdateBuff can remove buffs from the list.
            foreach (var buff in entry.Value.ToArray())
                UpdateBuff(entry.Key, buff);
        });
    }

    /// <summary>The temporary buffs that the player had on leaving the last room.</summary>
    static Dictionary<string, double> RemainingSecondsOf(Player player) => player.Role.Part<Dictionary<string, double>>("buffs");

    /// <summary>
    /// Runs once a second, so a buff restarts for as long as its condition holds. Cold comes first:
    /// with a warmth of 4, a player freezes even beside a fire.
    /// </summary>
    void ApplyTemperature(Player player)
    {
        const int cold = 5;
        if (vitals.WarmthOf(player) < cold)
            Give(player, "freezing");
        else if (temperature?.IsByFire(player.PositionAt(room.Now)) == true)
            Give(player, "warm");
    }

    void UpdateBuff(Player player, Buff buff)
    {
        double now = room.Now;
        // Death ends temporary buffs; permanent ones stay, but don't change a ghost's health.
        if (buff.Ends < now || (player.IsGhost && buff.Kind.Seconds > 0))
        {
            End(player, buff);
            return;
        }
        if (buff.Kind.Every == 0 || now < buff.Next || player.IsGhost)
            return;
        // Counts from this tick, not from the planned time: with an interval of 2, a change at
        // 10.1 allows the next from 12.1.
        buff.Next = now + buff.Kind.Every;
        if (buff.Kind.Health < 0)
            vitals.Damage(player, -buff.Kind.Health, buff.Kind.Cause);
        else
            vitals.Apply(player, new Meal(Health: buff.Kind.Health));
    }

    void End(Player player, Buff buff)
    {
        buffs[player].Remove(buff);
        player.Broadcast(ServerMessageID.ServerRemoveBuff, new Server_Remove_Buff { ObjId = player.Id, Statusguid = buff.Id });
    }

    /// <summary>
    /// Clients get the time left in milliseconds, so 2.5 seconds become 2500. Endless buffs send 0,
    /// as infinity has no integer value.
    /// </summary>
    StatusBuffItem Describe(Buff buff) => new()
    {
        Statusguid = buff.Id, Statusid = buff.Kind.Row, Stack = 100, // One stack, in hundredths.
        Lefetime = buff.Kind.Seconds == 0 ? 0 : (int)((buff.Ends - room.Now) * 1000),
    };

    sealed class Buff(string name, int id)
    {
        public string Name => name;

        public BuffKind Kind { get; } = kinds[name];

        public int Id => id;

        public double Ends { get; set; }

        /// <summary>When it changes the player's health again.</summary>
        public double Next { get; set; }
    }
}
