using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// Lists the dungeons, with their rewards and each player's progress. To a dungeon that they have finished, players can send a worm, which
/// brings back items after a while. In messages, a dungeon is an instance, and the worm's journey is a clean-up.
/// </summary>
sealed class Dungeons(Room room, Inventory inventory) : RoomSystem
{
    /// <summary>In seconds.</summary>
    const double WormJourney = 600;

    /// <summary>The id of the dungeon that is always open.</summary>
    const int FirstDungeon = 1;

    static readonly Dictionary<int, Dungeon> all = Json.Table<Dictionary<int, Dungeon>>("dungeons");

    public override void Start()
    {
        room.On(ClientMessageID.ClientCleanUpInstanceReq, Client_CleanUp_Instance_Req.Parser, (player, request) =>
        {
            player.Send(ServerMessageID.ServerCleanUpInstanceRes, new Server_CleanUp_Instance_Res
            {
                Ret = SendWorm(player, request.Instid) ? Done : Rejected, Instid = request.Instid, Difficulty = request.Difficulty,
            });
            SendDungeons(player);
        });
        room.On(ClientMessageID.ClientInstanceTeamGetPrize, Client_Instance_Team_Get_Prize.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerInstanceTeamGetPrize, new Server_Instance_Team_Get_Prize
            {
                Instid = request.Instid, FirstLoot = { GiveFirstReward(player, request.Instid).Select(item => Describe(item.Key, item.Value)) },
            }));
        room.On(ClientMessageID.ClientGetPrizeComplete, Client_Get_Prize_Complete.Parser, (player, _) => SendDungeons(player));
        room.On(ClientMessageID.ClientSaveInstanceUnlockTipmsgReq, Client_Save_InstanceUnlockTipmsg_Req.Parser, (player, request) =>
        {
            var tips = RecordOf(player.Role).Tips;
            tips.Clear();
            tips.AddRange(request.Info);
            player.Save();
        });
        room.On(ClientMessageID.ClientGetCleanUpInstanceRewardReq, Client_Get_CleanUp_Instance_Reward_Req.Parser, (player, request) =>
        {
            player.Send(ServerMessageID.ServerGetCleanUpInstanceRewardRes, new Server_Get_CleanUp_Instance_Reward_Res
            {
                Ret = UnloadWorm(player, request.Instid) ? Done : Rejected, Instid = request.Instid, Difficulty = request.Difficulty,
            });
            SendDungeons(player);
        });
    }

    /// <returns>The first dungeon if there is no longer one with this id.</returns>
    public static Dungeon Find(int id) => all.GetValueOrDefault(id) ?? all[FirstDungeon];

    /// <summary>Old records may name dungeons that were removed.</summary>
    public static bool Exists(int id) => all.ContainsKey(id);

    /// <summary>Chooses the dungeon that the character enters next, if it is open to them.</summary>
    /// <param name="level">The difficulty.</param>
    public static void Choose(RoleRecord role, int id, int level)
    {
        var record = RecordOf(role);
        if (IsOpenTo(role, id, level))
            (record.Chosen, record.Level) = (id, level);
    }

    public static (int Dungeon, int Level) ChosenBy(RoleRecord role) => (RecordOf(role).Chosen, RecordOf(role).Level);

    /// <summary>Saves where a character leaves the valley, for a dungeon or a home. They return to the same place.</summary>
    internal static void SaveEntrance(RoleRecord role) => (RecordOf(role).AboveX, RecordOf(role).AboveZ) = (role.X, role.Z);

    /// <summary>The position in the valley to which the character returns.</summary>
    internal static Vector2 EntranceOf(RoleRecord role) => new Vector2(RecordOf(role).AboveX, RecordOf(role).AboveZ) / 100;

    public static bool IsOpenTo(RoleRecord role, int id, int level) => all.TryGetValue(id, out var dungeon)
        && (dungeon.After == 0 || RecordOf(role).Passed.Contains(dungeon.After))
        && level > 0 && level <= dungeon.Levels.Length && role.Card.Level >= dungeon.Levels[level - 1];

    public static Prize_t Describe(string item, int count) => new() { Prefab = item, Num = count, Id = (int)ItemKind.Of(item).Id };

    /// <summary>A character has killed the dungeon's boss. The player may have disconnected since then.</summary>
    public void MarkPassed(ulong role, int id)
    {
        if (room.Realm.Players.Find(role) is not { } character)
            return;
        RecordOf(character).Passed.Add(id);
        RecordOf(character).LastMonth = CurrentMonth();
        room.Realm.Players.Save(character);
    }

    /// <summary>The first boss of each month gives an extra reward.</summary>
    public bool HasMonthlyReward(Player player)
    {
        var record = RecordOf(player.Role);
        return record.LastMonth == CurrentMonth() && record.LastMonth != record.PaidMonth;
    }

    /// <returns>False if there is no reward, or it was already claimed.</returns>
    public bool TakeMonthlyReward(Player player)
    {
        if (!HasMonthlyReward(player))
            return false;
        RecordOf(player.Role).PaidMonth = CurrentMonth();
        player.Save();
        return true;
    }

    /// <summary>Clients open the window with the dungeons for this action.</summary>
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
            SendDungeons(player);
    }

    /// <summary>Each minute, players are notified of the remaining time of their worms, and of worms that have returned.</summary>
    public override void Tick(double seconds)
    {
        double now = room.UnixTime;
        room.ForEach(room.Players, player =>
        {
            foreach (var (id, returnTime) in RecordOf(player.Role).Worms)
            {
                double secondsLeft = returnTime - now;
                double previouslyLeft = secondsLeft + seconds;
                if (previouslyLeft <= 0 || Minutes(secondsLeft) == Minutes(previouslyLeft))
                    continue;
                SendDungeons(player);
                if (secondsLeft <= 0)
                    player.Send(ServerMessageID.ServerCleanUpInstanceNotify, new Server_CleanUp_Instance_Notify { Instid = id });
            }
        });

        static double Minutes(double seconds) => Math.Ceiling(seconds / 60);
    }

    /// <returns>The number of months since the year 0.</returns>
    int CurrentMonth()
    {
        var now = DateTime.UnixEpoch.AddSeconds(room.UnixTime);
        return 12 * now.Year + now.Month;
    }

    bool SendWorm(Player player, int id)
    {
        var record = RecordOf(player.Role);
        if (!record.Passed.Contains(id) || !record.Worms.TryAdd(id, room.UnixTime + WormJourney))
            return false;
        player.Save();
        return true;
    }

    /// <summary>The worm brings what a reward chest in that dungeon could contain.</summary>
    bool UnloadWorm(Player player, int id)
    {
        var worms = RecordOf(player.Role).Worms;
        if (!worms.TryGetValue(id, out double returnTime) || returnTime > room.UnixTime)
            return false;
        worms.Remove(id);
        inventory.GiveOrDrop(player, Find(id).RandomReward());
        player.Save();
        return true;
    }

    /// <returns>The reward for finishing the dungeon for the first time; empty if it was claimed before.</returns>
    Dictionary<string, int> GiveFirstReward(Player player, int id)
    {
        var record = RecordOf(player.Role);
        if (!record.Passed.Contains(id) || !record.Rewarded.Add(id))
            return [];
        inventory.GiveOrDrop(player, Find(id).First);
        player.Save();
        return Find(id).First;
    }

    public void SendDungeons(Player player) => player.Send(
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
                    InstanceId = worm.Key, LeftTime = (int)Math.Ceiling(Math.Max(0, worm.Value - room.UnixTime)),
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

    static DungeonsRecord RecordOf(RoleRecord role) => role.Part<DungeonsRecord>("dungeons");

    sealed class DungeonsRecord
    {
        /// <summary>The dungeon that the character enters next.</summary>
        public int Chosen { get; set; } = 1;

        /// <summary>The difficulty chosen for it.</summary>
        public int Level { get; set; } = 1;

        // Where the character left the valley, in hundredths of a unit.
        public int AboveX { get; set; }

        public int AboveZ { get; set; }

        public HashSet<int> Passed { get; init; } = [];

        /// <summary>Finished dungeons whose first reward was claimed.</summary>
        public HashSet<int> Rewarded { get; init; } = [];

        // The months of the last killed boss and of the last claimed extra reward.
        public int LastMonth { get; set; }

        public int PaidMonth { get; set; }

        /// <summary>Which unlocked dungeons the client has already announced.</summary>
        public List<InstanceUnlockTipmsg> Tips { get; init; } = [];

        /// <summary>By dungeon: when the worm returns, in seconds since 1970.</summary>
        public Dictionary<int, double> Worms { get; init; } = [];
    }
}

/// <summary>One of the dungeons.</summary>
/// <param name="Floor">The floor on which it begins.</param>
/// <param name="People">The maximum number of players.</param>
/// <param name="Prizes">The possible contents of a reward chest.</param>
/// <param name="First">The reward for finishing it for the first time.</param>
/// <param name="Levels">For each difficulty: the level that players need.</param>
/// <param name="Lords">The bosses, which take turns from floor to floor.</param>
/// <param name="After">The dungeon that must be finished before; 0 if none.</param>
sealed record Dungeon(
    int Floor, int People, Dictionary<string, int>[] Prizes, Dictionary<string, int> First, int[] Levels, string[] Lords, int After = 0,
    bool IsFrozen = false)
{
    public string BossOn(int floor) => Lords[(floor - 1) % Lords.Length];

    public Dictionary<string, int> RandomReward() => Prizes[Random.Shared.Next(Prizes.Length)];
}
