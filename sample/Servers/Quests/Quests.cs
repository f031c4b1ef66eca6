using Tovrin;

namespace Servers;

/// <summary>The quests of players and their progress. Other systems report what players do with <see cref="AddProgress"/>.</summary>
public sealed class Quests(Room room, Inventory inventory) : RoomSystem
{
    // The client's codes for the status of a quest.
    const int Complete = 0;
    const int InProgress = 1;
    const int Failed = 3;
    const int HandedIn = 4;

    /// <summary>The client's code for rewards that are items.</summary>
    const int ItemReward = 1;

    const int ExperiencePerQuest = 60;

    public override void Start()
    {
        inventory.Received += AddProgress;
        inventory.Transferred += (player, objective) =>
        {
            foreach (var (quest, goal) in GoalsOf(player, objective))
                UpdateOwned(player, quest, goal);
        };
        inventory.Changed += CountItemsToHandOver;
    }

    /// <summary>A player has finished a quest.</summary>
    public event Action<Player>? Finished;

    /// <summary>Raised by <see cref="AddProgress"/> with the same arguments.</summary>
    public event Action<Player, string, int>? ProgressMade;

    /// <summary>A player has a new quest.</summary>
    internal event Action<Player, Quest>? Accepted;

    /// <summary>Counts a player's structures of a kind in this room.</summary>
    internal Func<Player, string, int> CountStructures { private get; set; } = static (_, _) => 0;

    public override void Enter(Player player)
    {
        var state = RecordOf(player);
        player.Send(ServerMessageID.ServerAllFinishTaskNtf, new Server_All_FinishTask_Ntf { List = { state.Done } });
        player.Send(ServerMessageID.ServerTaskScheduleNtf, Describe(state.Open.Keys, state));

        // Another character of the account may have spent coins, and structures may have been built before the quest. An update of the game
        // may have lowered a goal.
        foreach (var quest in ActiveQuests(player).ToArray())
        {
            UpdateOwned(player, quest);
            if (quest.To == null)
                Finish(player, quest);
        }
        AcceptNext(player, state);
    }

    /// <summary>Time limits don't run while the player is away.</summary>
    public override void Tick(double seconds)
    {
        room.ForEach(room.Players, player =>
        {
            var (uncounted, secondsLeft) = (RecordOf(player).Uncounted, RecordOf(player).Left);
            foreach (string objective in uncounted.Keys.ToArray())
            {
                uncounted.Remove(objective, out int count);
                AddProgress(player, objective, count);
            }
            foreach (int id in secondsLeft.Keys.ToArray())
            {
                secondsLeft[id] -= seconds;
                if (secondsLeft[id] <= 0 && Quest.All.TryGetValue(id, out var quest))
                    Fail(player, quest);
            }
        });
    }

    /// <summary>Counts something for quests and achievements.</summary>
    /// <param name="objective">An item, creature or structure, or another name that quests use.</param>
    public void AddProgress(Player player, string objective, int count)
    {
        ProgressMade?.Invoke(player, objective, count);
        foreach (var (quest, goal) in GoalsOf(player, objective))
        {
            if (!quest.Keeps)
                Advance(player, quest, goal, count);
        }
        player.Save();
    }

    /// <summary>The goals for which something counts. An item also counts as the simpler one that it replaces.</summary>
    static (Quest Quest, string Goal)[] GoalsOf(Player player, string objective)
    {
        string? simplerItem = ItemKind.All.GetValueOrDefault(objective)?.Replaces;
        return
        [
            .. from quest in ActiveQuests(player)
               from goal in quest.Goals.Keys
               where goal == objective || goal == simplerItem
               select (quest, goal),
        ];
    }

    /// <summary>The player is at a place to which quests can lead. This also counts for quests that start later.</summary>
    internal void Reach(Player player, string place)
    {
        if (RecordOf(player).Reached.Add(place))
            AddProgress(player, place, 1);
    }

    /// <summary>Counts something that happened without the player, who may be in another room or offline.</summary>
    internal void AddProgress(ulong role, string objective, int count)
    {
        if (room.Realm.Players.Find(role) is not { } player)
            return;
        var uncounted = player.Part<QuestsRecord>("errands").Uncounted;
        uncounted[objective] = uncounted.GetValueOrDefault(objective) + count;
        room.Realm.Players.Save(player);
    }

    void Advance(Player player, Quest quest, string objective, int count)
    {
        // The reward of another quest may have finished this one.
        var state = RecordOf(player);
        if (!state.Open.TryGetValue(quest.Id, out var done))
            return;
        int progress = Math.Min(done.GetValueOrDefault(objective) + count, quest.Goals[objective]);
        if (progress == done.GetValueOrDefault(objective))
            return;
        done[objective] = progress;
        player.Send(ServerMessageID.ServerTaskScheduleNtf, new Server_TaskSchedule_Ntf
        {
            IsAccept = 1, Tasks = { Describe(quest, objective, state, InProgress) },
        });
        ReportIfDone(player, quest);
    }

    void ReportIfDone(Player player, Quest quest)
    {
        if (!IsDone(quest, RecordOf(player)))
            return;
        if (quest.To == null)
            Finish(player, quest);
        else
            SendStatus(player, quest, Complete);
    }

    /// <summary>A quest that the player can hand in to an NPC.</summary>
    internal static Quest? ReadyToHandIn(Player player, string npc, bool isFavour = false)
    {
        var state = RecordOf(player);
        return ActiveQuests(player).FirstOrDefault(quest =>
            quest.To == npc && quest.IsFavour == isFavour && IsDone(quest, state));
    }

    /// <summary>A quest that an NPC has given to the player.</summary>
    internal static Quest? InProgressFor(Player player, string npc) => ActiveQuests(player).FirstOrDefault(quest => quest.By == npc);

    internal static IEnumerable<Quest> ActiveQuests(Player player) =>
        RecordOf(player).Open.Keys.Where(Quest.All.ContainsKey).Select(id => Quest.All[id]);

    /// <summary>A quest that leads the player to an NPC.</summary>
    internal static Quest? LeadingTo(Player player, string npc) => ActiveQuests(player).FirstOrDefault(quest =>
        quest.Goals.ContainsKey(npc) && RecordOf(player).Open[quest.Id].GetValueOrDefault(npc) == 0);

    /// <summary>A quest that an NPC can offer to the player.</summary>
    internal static Quest? OfferedBy(Player player, string npc, bool isFavour = false, bool isDay = false) =>
        Quest.All.Values.FirstOrDefault(quest => quest.By == npc && quest.IsFavour == isFavour && !quest.IsTrade
            && (quest.Seconds == 0 || isDay) && IsAvailable(quest, RecordOf(player)));

    /// <summary>A trade that an NPC offers and the player can pay for. The player can make it again and again.</summary>
    internal Quest? TradedBy(Player player, string npc) => Quest.All.Values.FirstOrDefault(quest =>
        quest.By == npc && quest.IsTrade && IsAvailable(quest, RecordOf(player))
        && quest.Goals.All(goal => inventory.CountWithWorn(player, goal.Key) >= goal.Value));

    /// <param name="begun">See <see cref="QuestsRecord.Begun"/>. By default now.</param>
    internal void Accept(Player player, Quest quest, int? begun = null)
    {
        var state = RecordOf(player);
        if (!IsAvailable(quest, state))
            return;

        state.Open[quest.Id] = quest.Goals.Keys.ToDictionary(
            static objective => objective, objective => Math.Min(CountOwned(player, quest, objective), quest.Goals[objective]));
        state.Begun[quest.Id] = begun ?? (int)room.UnixTime;
        if (quest.Seconds > 0)
            state.Left[quest.Id] = quest.Seconds;
        var message = Describe([quest.Id], state);
        message.IsAccept = 1;

        // Even if everything is done already: clients only show how a quest begins while it is in progress.
        foreach (var entry in message.Tasks)
            entry.Status = InProgress;
        player.Send(ServerMessageID.ServerTaskScheduleNtf, message);
        Accepted?.Invoke(player, quest);
        player.Save();
        ReportIfDone(player, quest);
    }

    void UpdateOwned(Player player, Quest quest)
    {
        foreach (string objective in quest.Goals.Keys)
            UpdateOwned(player, quest, objective);
    }

    /// <summary>Counts what the player already has as progress, wherever it comes from.</summary>
    void UpdateOwned(Player player, Quest quest, string objective)
    {
        // What was counted last may have finished the quest.
        if (!RecordOf(player).Open.TryGetValue(quest.Id, out var done))
            return;
        int uncounted = CountOwned(player, quest, objective) - done.GetValueOrDefault(objective);
        if (uncounted > 0 || quest.Keeps)
            Advance(player, quest, objective, uncounted);
    }

    /// <summary>Counts what the player has, has built or has already reached. Players can't hand over what they wear.</summary>
    int CountOwned(Player player, Quest quest, string objective) => quest.Keeps ? inventory.Count(player, objective)
        : inventory.CountWithWorn(player, objective) + CountStructures(player, objective)
            + ItemKind.All.Values.Where(item => item.Replaces == objective).Sum(item => inventory.CountWithWorn(player, item.Name))
            + (RecordOf(player).Reached.Contains(objective) ? 1 : 0);

    /// <summary>Items that an NPC will keep no longer count when the player has eaten them or given them away.</summary>
    void CountItemsToHandOver(Player player)
    {
        foreach (var quest in ActiveQuests(player).Where(quest => quest.Keeps).ToArray())
            UpdateOwned(player, quest);
    }

    internal void Finish(Player player, Quest quest)
    {
        var state = RecordOf(player);
        if (!state.Open.ContainsKey(quest.Id) || !IsDone(quest, state))
            return;
        int begun = state.Begun.GetValueOrDefault(quest.Id);
        state.Remove(quest);
        if (quest.Keeps)
            inventory.Take(player, quest.Goals);
        state.Done.Add(quest.Id);
        player.Send(ServerMessageID.ServerTaskRewadNtf, new Server_TaskRewad_Ntf
        {
            TaskId = quest.Id,
            Rewards = { quest.Gifts.Select(gift => new Task_Rewad { Type = ItemReward, Id = gift.Key, Count = gift.Value }) },
        });
        SendStatus(player, quest, Complete);
        SendStatus(player, quest, HandedIn);
        AcceptNext(player, state, begun);
        inventory.GiveOrDrop(player, quest.Gifts);
        Experience.Gain(player, ExperiencePerQuest);
        Finished?.Invoke(player);
    }

    /// <summary>A player has brought everything in time, however long the dialogue takes.</summary>
    internal static void EndTimeLimit(Player player, Quest quest) => RecordOf(player).Left.Remove(quest.Id);

    static void Fail(Player player, Quest quest)
    {
        var state = RecordOf(player);
        state.Remove(quest);
        SendStatus(player, quest, Failed);
        player.Save();
    }

    static QuestsRecord RecordOf(Player player) => player.Role.Part<QuestsRecord>("errands");

    static bool IsAvailable(Quest quest, QuestsRecord state) => !state.Open.ContainsKey(quest.Id)
        && (quest.IsTrade || !state.Done.Contains(quest.Id)) && (quest.Previous == 0 || state.Done.Contains(quest.Previous));

    static bool IsDone(Quest quest, QuestsRecord state) =>
        quest.Goals.All(goal => state.Open[quest.Id].GetValueOrDefault(goal.Key) >= goal.Value);

    static void SendStatus(Player player, Quest quest, int status) => player.Send(ServerMessageID.ServerTaskScheduleNtf,
        new Server_TaskSchedule_Ntf { IsAccept = 1, Tasks = { new Task_Entry { TaskId = quest.Id, Status = status } } });

    /// <summary>Starts the available quests that no NPC or place gives.</summary>
    void AcceptNext(Player player, QuestsRecord state, int? begun = null)
    {
        foreach (var quest in Quest.All.Values)
        {
            if (quest.By == null && IsAvailable(quest, state))
                Accept(player, quest, begun);
        }
    }

    static Server_TaskSchedule_Ntf Describe(IEnumerable<int> quests, QuestsRecord state) => new()
    {
        Tasks =
        {
            from id in quests
            where Quest.All.ContainsKey(id)
            let quest = Quest.All[id]
            from goal in quest.Goals
            select Describe(quest, goal.Key, state, IsDone(quest, state) ? Complete : InProgress),
        },
    };

    static Task_Entry Describe(Quest quest, string objective, QuestsRecord state, int status) => new()
    {
        TaskId = quest.Id,
        ObjectiveId = objective,
        Count = quest.Goals[objective],
        CurCount = state.Open[quest.Id].GetValueOrDefault(objective),
        Status = status,
        Begintime = state.Begun.GetValueOrDefault(quest.Id),
        Countdown = (int)state.Left.GetValueOrDefault(quest.Id),
    };

    sealed class QuestsRecord
    {
        /// <summary>The progress of each goal, for quests that aren't finished.</summary>
        public Dictionary<int, Dictionary<string, int>> Open { get; init; } = [];

        /// <summary>
        /// When each quest started, in seconds since 1970. Clients track the latest one. So that players can go on with it, quests that start by
        /// themselves have an earlier time: that of the quest before them, or 0 at a place.
        /// </summary>
        public Dictionary<int, int> Begun { get; init; } = [];

        /// <summary>The remaining seconds, for quests with a time limit.</summary>
        public Dictionary<int, double> Left { get; init; } = [];

        public HashSet<int> Done { get; init; } = [];

        /// <summary>The places where the player has been, as in <see cref="Quest.Goals"/>.</summary>
        public HashSet<string> Reached { get; init; } = [];

        /// <summary>What happened without the player, and isn't counted yet.</summary>
        public Dictionary<string, int> Uncounted { get; init; } = [];

        public void Remove(Quest quest)
        {
            Open.Remove(quest.Id);
            Begun.Remove(quest.Id);
            Left.Remove(quest.Id);
        }
    }
}
