using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// The ways down into the cellar, as clients list them: what can be won there, and which ones a player has passed. To those he can
/// send a worm, which brings him something after a while.
/// </summary>
sealed class Dungeons : RoomSystem
{
    /// <summary>Seconds that a worm takes.</summary>
    const double WormJourney = 600;

    /// <summary>Clients keep one for each level of each dungeon.</summary>
    const int MaxTips = 40;

    /// <summary>The way down that is always open.</summary>
    const int First = 1;

    const int Done = 0;
    const int Rejected = 1;

    static readonly Dictionary<int, Dungeon> all = Json.Table<Dictionary<int, Dungeon>>("dungeons");

    readonly Room room;
    readonly Inventory inventory;

    public Dungeons(Room room, Inventory inventory)
    {
        (this.room, this.inventory) = (room, inventory);
        room.On(ClientMessageID.ClientCleanUpInstanceReq, Client_CleanUp_Instance_Req.Parser, (player, request) =>
        {
            player.Send(ServerMessageID.ServerCleanUpInstanceRes, new Server_CleanUp_Instance_Res
            {
                Ret = SendWorm(player, request.Instid) ? Done : Rejected, Instid = request.Instid, Difficulty = request.Difficulty,
            });
            SendDungeons(player, room.UnixTime);
        });
        room.On(ClientMessageID.ClientInstanceTeamGetPrize, Client_Instance_Team_Get_Prize.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerInstanceTeamGetPrize, new Server_Instance_Team_Get_Prize
            {
                Instid = request.Instid, FirstLoot = { GiveFirstReward(player, request.Instid).Select(item => Describe(item.Key, item.Value)) },
            }));
        room.On(ClientMessageID.ClientGetPrizeComplete, Client_Get_Prize_Complete.Parser, (player, _) => SendDungeons(player, room.UnixTime));
        room.On(ClientMessageID.ClientSaveInstanceUnlockTipmsgReq, Client_Save_InstanceUnlockTipmsg_Req.Parser, (player, request) =>
        {
            var tips = RecordOf(player.Role).Tips;
            tips.Clear();
            tips.AddRange(request.Info.Take(MaxTips));
            player.Save();
        });
        room.On(ClientMessageID.ClientGetCleanUpInstanceRewardReq, Client_Get_CleanUp_Instance_Reward_Req.Parser, (player, request) =>
        {
            player.Send(ServerMessageID.ServerGetCleanUpInstanceRewardRes, new Server_Get_CleanUp_Instance_Reward_Res
            {
                Ret = UnloadWorm(player, request.Instid) ? Done : Rejected, Instid = request.Instid, Difficulty = request.Difficulty,
            });
            SendDungeons(player, room.UnixTime);
        });
    }

    /// <summary>Where somebody is whose way down is no more, he is on the first one.</summary>
    public static Dungeon Find(int id) => all.GetValueOrDefault(id) ?? all[First];

    /// <summary>Records may name one that there was once.</summary>
    public static bool Exists(int id) => all.ContainsKey(id);

    /// <summary>Somebody wants to go down there. Where he has been last, he goes on.</summary>
    public static void Choose(RoleRecord role, int id, int level)
    {
        var record = RecordOf(role);
        if (IsOpenTo(role, id, level))
            (record.Chosen, record.Level) = (id, level);
    }

    public static (int Dungeon, int Level) ChosenBy(RoleRecord role) =>
        Exists(RecordOf(role).Chosen) ? (RecordOf(role).Chosen, RecordOf(role).Level) : (First, 1);

    /// <summary>From the valley one comes back to where one was, from elsewhere to the camp.</summary>
    internal static void SaveEntrance(RoleRecord role, WorldType from) =>
        (RecordOf(role).AboveX, RecordOf(role).AboveZ) = from == WorldType.WorldCommon ? (role.X, role.Z) : (0, 0);

    /// <summary>Where somebody stands who comes up into the valley.</summary>
    internal static Vector2 EntranceOf(RoleRecord role) => new Vector2(RecordOf(role).AboveX, RecordOf(role).AboveZ) / 100;

    public static bool IsOpenTo(RoleRecord role, int id, int level) => all.TryGetValue(id, out var dungeon)
        && (dungeon.After == 0 || RecordOf(role).Passed.Contains(dungeon.After))
        && level > 0 && level <= dungeon.Levels.Length && role.Card.Level >= dungeon.Levels[level - 1];

    public static Prize_t Describe(string item, int count) => new() { Prefab = item, Num = count, Id = (int)ItemKind.Of(item).Id };

    /// <summary>Its lord has fallen.</summary>
    public static void MarkPassed(Player player, int id, double clock)
    {
        var record = RecordOf(player.Role);
        record.LastMonth = MonthOf(clock);
        player.Save();
        if (record.Passed.Add(id))
            SendDungeons(player, clock);
    }

    /// <summary>Whose lord has fallen this month gets something more for it, once.</summary>
    public static bool HasMonthlyReward(Player player, double clock) =>
        RecordOf(player.Role) is var record && record.LastMonth == MonthOf(clock) && WorldClock.IsNewer(record.LastMonth, record.PaidMonth);

    /// <returns>False: there is none for him.</returns>
    public static bool TakeMonthlyReward(Player player, double clock)
    {
        if (!HasMonthlyReward(player, clock))
            return false;
        RecordOf(player.Role).PaidMonth = MonthOf(clock);
        player.Save();
        return true;
    }

    /// <summary>At a way down clients open a window.</summary>
    public override void Describe(Player player, Common_Creature figure)
    {
        if (room.Type == WorldType.WorldCommon)
            figure.Actions.Add(Com_Actions.Switchworld);
    }

    public override void Enter(Player player)
    {
        player.Send(
            ServerMessageID.ServerInstanceUnlockTipmsgNtf, new Server_InstanceUnlockTipmsg_Ntf { Info = { RecordOf(player.Role).Tips } });
        if (room.Type == WorldType.WorldCommon)
            SendDungeons(player, room.UnixTime);
    }

    /// <summary>Who is there hears each minute how long a worm still takes, and then that it is back.</summary>
    public override void Tick(double seconds)
    {
        double now = room.UnixTime;
        room.ForEach(room.Players, player =>
        {
            var worms = RecordOf(player.Role).Worms;
            foreach (var (id, back) in worms)
            {
                // The clock was put back. That makes no journey longer.
                if (back > now + WormJourney)
                    worms[id] = now + WormJourney;
                if (back <= now - seconds || Minutes(back - now) == Minutes(back - now + seconds))
                    continue;
                SendDungeons(player, now);
                if (back <= now)
                    player.Send(ServerMessageID.ServerCleanUpInstanceNotify, new Server_CleanUp_Instance_Notify { Instid = id });
            }
        });

        static double Minutes(double left) => Math.Ceiling(left / 60);
    }

    bool SendWorm(Player player, int id)
    {
        var record = RecordOf(player.Role);
        if (!record.Passed.Contains(id) || !record.Worms.TryAdd(id, room.UnixTime + WormJourney))
            return false;
        player.Save();
        return true;
    }

    /// <summary>It brings what could lie in a chest there.</summary>
    bool UnloadWorm(Player player, int id)
    {
        var worms = RecordOf(player.Role).Worms;
        if (!worms.TryGetValue(id, out double back) || back > room.UnixTime)
            return false;
        worms.Remove(id);
        foreach (var (item, count) in Find(id).RandomReward())
            inventory.GiveOrDrop(player, item, count);
        player.Save();
        return true;
    }

    /// <returns>What somebody gets who has come to the end for the first time; nothing when he has had it.</returns>
    Dictionary<string, int> GiveFirstReward(Player player, int id)
    {
        var record = RecordOf(player.Role);
        if (!record.Passed.Contains(id) || !record.Rewarded.Add(id))
            return [];
        foreach (var (item, count) in Find(id).First)
            inventory.GiveOrDrop(player, item, count);
        player.Save();
        return Find(id).First;
    }

    /// <param name="clock">As that of a room.</param>
    static void SendDungeons(Player player, double clock) => player.Send(
        ServerMessageID.ServerInstanceTeamInstanceInfoNtf,
        new Server_Instance_Team_Instance_Info_Ntf
        {
            InstanceInfo =
            {
                all.Keys.Select(id => Describe(id, RecordOf(player.Role))),
            },
            CleanUpInfo =
            {
                RecordOf(player.Role).Worms.Select(worm => new InstanceCleanUpInfo
                {
                    InstanceId = worm.Key, LeftTime = (int)Math.Ceiling(Math.Max(0, worm.Value - clock)),
                }),
            },
            InstanceLootConfig =
            {
                all.Select(dungeon => new InstanceLootConfig
                {
                    InstanceId = dungeon.Key,
                    ItemIds = { dungeon.Value.Prizes.SelectMany(prize => prize.Keys).Distinct().Select(item => ItemKind.Of(item).Id) },
                }),
            },
        });

    static InstanceInfo Describe(int id, DungeonsRecord record)
    {
        bool isPassed = record.Passed.Contains(id);
        return new InstanceInfo
        {
            InstanceId = id, Visible = true, IsPass = isPassed, RewardCount = isPassed && !record.Rewarded.Contains(id) ? 1 : 0,
            CurrentDifficulty = record.Chosen == id ? record.Level : 1,
        };
    }

    /// <summary>Counted from the year 0 on.</summary>
    static int MonthOf(double clock) => DateTimeOffset.FromUnixTimeSeconds((long)clock) is var day ? 12 * day.Year + day.Month : 0;

    static DungeonsRecord RecordOf(RoleRecord role) => role.Part<DungeonsRecord>("dungeons");

    sealed class DungeonsRecord
    {
        public int Chosen { get; set; } = 1;

        /// <summary>How hard he wants that one.</summary>
        public int Level { get; set; } = 1;

        /// <summary>Where he has gone down, in hundredths.</summary>
        public int AboveX { get; set; }

        public int AboveZ { get; set; }

        public HashSet<int> Passed { get; init; } = [];

        /// <summary>Those of them for which he has had his reward.</summary>
        public HashSet<int> Rewarded { get; init; } = [];

        /// <summary>In which he has last beaten a lord, and for which he has had something.</summary>
        public int LastMonth { get; set; }

        public int PaidMonth { get; set; }

        /// <summary>What his client has told him of.</summary>
        public List<InstanceUnlockTipmsg> Tips { get; init; } = [];

        /// <summary>When those come back that he has sent, by dungeon; in seconds since 1970.</summary>
        public Dictionary<int, double> Worms { get; init; } = [];
    }
}

/// <summary>One of them.</summary>
/// <param name="Floor">Where it comes into the cellar.</param>
/// <param name="People">So many can go down together.</param>
/// <param name="Prizes">Of what lies in a chest, one is chosen.</param>
/// <param name="First">For whom its lord falls for the first time.</param>
/// <param name="Levels">For each way in which it can be hard: from which level on players can choose that.</param>
/// <param name="Lord">Who guards the way out of each floor.</param>
/// <param name="After">The one that must be passed before; 0: none.</param>
sealed record Dungeon(
    int Floor, int People, Dictionary<string, int>[] Prizes, Dictionary<string, int> First, int[] Levels, int After = 0, bool IsFrozen = false,
    string Lord = "keepshell")
{
    public Dictionary<string, int> RandomReward() => Prizes[Random.Shared.Next(Prizes.Length)];
}
