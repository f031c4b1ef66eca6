/*
 * Turns quest progress into achievement counts and pays out rewards on request. When quests raises
 * ProgressMade, Count adds to the player's counter for that objective, tells the client what
 * changed, and passes newly reached achievements on to the leaderboard. Status isn't stored:
 * StatusOf derives it from the counters and the set of rewarded ids, so Open turns to Reached by
 * counting alone and to Rewarded by a claim. Counters, times and claims belong to the player's
 * role and are reached through RecordOf.
 */
using Tovrin;

namespace Servers;

/// <summary>Counts what players do for achievements, and gives the rewards.</summary>
sealed class Achievements(Room room, Inventory inventory, Quests quests) : RoomSystem
{
    // The client's codes for the status of an achievement.
    const int Open = 0;
    const int Reached = 1;
    const int Rewarded = 2;

    /// <summary>The client's group; all achievements are in the same one.</summary>
    const int Group = 1;

    public override void Start()
    {
        quests.ProgressMade += Count;
        room.On(ClientMessageID.ClientGetAchieveRewardReq, Client_Get_Achieve_Reward_Req.Parser, (player, request) =>
        {
            int id = request.AchieveId;
            // The lookup comes first because StatusOf indexes the table and would throw on an
            // unknown id from the client.
            bool canClaim = Achievement.All.TryGetValue(id, out var achievement) && StatusOf(player, id) == Reached;
            if (canClaim)
            {
                // Marked before the message is built, so that the client is told Rewarded; a
                // second claim then fails the status check.
                RecordOf(player).Rewarded.Add(id);
                player.Send(ServerMessageID.ServerUpdateAchieve, new Server_Update_Achieve { AchieveInfo = Describe(player, [id]) });
                inventory.GiveOrDrop(player, achievement!.Gifts);
                player.Save();
            }
            player.Send(ServerMessageID.ServerGetAchieveRewardRsp, new Server_Get_Achieve_Reward_Rsp { Ret = canClaim ? Done : Rejected });
        });
    }

    /// <summary>Raised with the number of reached achievements, when a player arrives and when that number grows.</summary>
    public event Action<Player, int>? ReachedCountChanged;

    /// <summary>
    /// Counts rewarded achievements too, so that claiming a reward doesn't lower the score.
    /// </summary>
    public int CountReached(Player player) => Achievement.All.Keys.Count(id => StatusOf(player, id) != Open);

    public override void Enter(Player player)
    {
        player.Send(ServerMessageID.ServerNotifyAllAchieve, new Server_Notify_All_Achieve
        {
            AchieveInfo = Describe(player, Achievement.All.Keys),
        });
        UpdateLeaderboard(player);
    }

    void Count(Player player, string objective, int count)
    {
        var record = RecordOf(player);
        // Collected into an array before the counter changes: a lazy query would later leave out
        // those that this very progress completes. With none open for the objective, counting
        // stops.
        int[] affected = [.. Achievement.All.Keys.Where(id => Achievement.All[id].What == objective && StatusOf(player, id) == Open)];
        if (affected.Length == 0)
            return;
        // Achievements with the same objective share one counter. With targets of 10 and 50, going
        // from 8 by 5 gives 13: the first is reached, the second stays open at 13.
        record.Counts[objective] = record.Counts.GetValueOrDefault(objective) + count;
        player.Send(ServerMessageID.ServerUpdateAchieve, new Server_Update_Achieve { AchieveInfo = Describe(player, affected) });
        int[] reached = [.. affected.Where(id => StatusOf(player, id) == Reached)];
        if (reached.Length == 0)
            return;
        // The times must be set before Describe and UpdateLeaderboard read them.
        foreach (int id in reached)
            record.Times[id] = (int)room.UnixTime;
        player.Send(ServerMessageID.ServerFinishAchieve, new Server_Finish_Achieve { AchieveInfo = Describe(player, reached) });
        UpdateLeaderboard(player);
    }

    void UpdateLeaderboard(Player player)
    {
        int reachedCount = CountReached(player);
        // The time of the latest achievement, or 0 when none has been reached.
        int time = RecordOf(player).Times.Values.DefaultIfEmpty().Max();
        room.Realm.Leaderboard.SetScore(player.RoleId, reachedCount, time);
        ReachedCountChanged?.Invoke(player, reachedCount);
    }

    static Record RecordOf(Player player) => player.Role.Part<Record>("achievements");

    /// <summary>
    /// A claim outranks the counter. The id must be in the table.
    /// </summary>
    static int StatusOf(Player player, int id)
    {
        var record = RecordOf(player);
        var (objective, count, _) = Achievement.All[id];
        return record.Rewarded.Contains(id) ? Rewarded : record.Counts.GetValueOrDefault(objective) >= count ? Reached : Open;
    }

    /// <summary>
    /// Builds the client's nested message for these ids; the conditions list each objective once,
    /// even when several of the ids share it.
    /// </summary>
    static PlayerAchieveInfo Describe(Player player, IEnumerable<int> ids)
    {
        var record = RecordOf(player);
        return new PlayerAchieveInfo
        {
            AchieveInfo =
            {
                new FirstType
                {
                    FirstType_ = Group,
                    SecondType =
                    {
                        new SecondType
                        {
                            SecondType_ = Group,
                            AchieveList =
                            {
                                ids.Select(id => new AchieveInfo
                                {
                                    AchieveId = id, Status = StatusOf(player, id), FinishTime = record.Times.GetValueOrDefault(id),
                                }),
                            },
                        },
                    },
                },
            },
            ConditionsInfo =
            {
                new AchCondsInfo
                {
                    CheckType = Group,
                    ConditionsInfo =
                    {
                        ids.Select(static id => Achievement.All[id].What).Distinct()
                            .Select(objective =>
                                new AchCond { Conditions = { objective }, FinishTimes = record.Counts.GetValueOrDefault(objective) }),
                    },
                },
            },
        };
    }

    sealed class Record
    {
        /// <summary>How often the player has done what achievements ask for, by <see cref="Achievement.What"/>.</summary>
        public Dictionary<string, int> Counts { get; init; } = [];

        /// <summary>When each achievement was reached, in seconds since 1970.</summary>
        public Dictionary<int, int> Times { get; init; } = [];

        public HashSet<int> Rewarded { get; init; } = [];
    }
}
