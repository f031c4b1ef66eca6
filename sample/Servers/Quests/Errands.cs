using Tovrin;

namespace Servers;

/// <summary>
/// What players are asked to do, and how far they are. Who does something that may count says so with <see cref="Did"/>.
/// </summary>
public sealed class Errands : RoomSystem
{
    const int Complete = 0;
    const int InProgress = 1;
    const int Failed = 3;
    const int Finished = 4;

    /// <summary>Of rewards: an item by its template's name.</summary>
    const int Item = 1;

    /// <summary>Each makes whoever has done it more experienced.</summary>
    const int Experience = 60;

    readonly Room room;
    readonly Belongings belongings;

    public Errands(Room room, Belongings belongings)
    {
        (this.room, this.belongings) = (room, belongings);
        belongings.Got += Did;
        belongings.TookOver += (player, what) =>
        {
            foreach (var errand in OpenTo(player).Where(errand => errand.Steps.ContainsKey(what)).ToArray())
                CountOwned(player, errand, what);
        };
    }

    /// <summary>A player has done what he was asked to.</summary>
    public event Action<Player>? Ended;

    /// <summary>A player has done something that may count, so often.</summary>
    public event Action<Player, string, int>? Happened;

    /// <summary>A player has something new to do.</summary>
    internal event Action<Player, Errand>? Took;

    public override void Enter(Player player)
    {
        var state = StateOf(player);
        player.Send(ServerMessageID.ServerAllFinishTaskNtf, new Server_All_FinishTask_Ntf { List = { state.Done } });
        player.Send(ServerMessageID.ServerTaskScheduleNtf, Describe(state.Open.Keys, state));
        TakeNext(player, state);
    }

    /// <summary>Time that a player is away doesn't count.</summary>
    public override void Tick(double seconds)
    {
        room.ForEach(room.Players, player =>
        {
            var left = StateOf(player).Left;
            foreach (int number in left.Keys.ToArray())
            {
                left[number] -= seconds;
                if (left[number] <= 0 && Errand.All.TryGetValue(number, out var errand))
                    Fail(player, errand);
            }
        });
    }

    /// <summary>A player has come by something, or has done it.</summary>
    /// <param name="what">An item or a creature, or what else errands ask for.</param>
    public void Did(Player player, string what, int count)
    {
        Happened?.Invoke(player, what, count);
        foreach (var errand in OpenTo(player).Where(errand => errand.Steps.ContainsKey(what)).ToArray())
            Advance(player, errand, what, count);
        player.Save();
    }

    void Advance(Player player, Errand errand, string what, int count)
    {
        // What another one brings may have ended it.
        var state = StateOf(player);
        if (!state.Open.TryGetValue(errand.Number, out var done) || done.GetValueOrDefault(what) >= errand.Steps[what])
            return;
        done[what] = Math.Min(done.GetValueOrDefault(what) + count, errand.Steps[what]);
        player.Send(ServerMessageID.ServerTaskScheduleNtf, new Server_TaskSchedule_Ntf
        {
            IsAccept = 1, Tasks = { Describe(errand, what, state, InProgress) },
        });
        if (!IsDone(errand, state))
            return;
        if (errand.To == null)
            Finish(player, errand);
        else
            Tell(player, errand, Complete);
    }

    /// <summary>What somebody would hear with pleasure now.</summary>
    internal Errand? ReadyFor(Player player, string person, bool isFavour = false)
    {
        var state = StateOf(player);
        return OpenTo(player).FirstOrDefault(errand =>
            errand.To == person && errand.IsFavour == isFavour && IsDone(errand, state) && CanPay(player, errand));
    }

    /// <summary>What somebody has asked for and still waits for.</summary>
    internal static Errand? AwaitedBy(Player player, string person) => OpenTo(player).FirstOrDefault(errand => errand.By == person);

    /// <summary>What a player has to do.</summary>
    internal static IEnumerable<Errand> OpenTo(Player player) => StateOf(player).Open.Keys.Where(Errand.All.ContainsKey).Select(number => Errand.All[number]);

    /// <summary>What a player comes for to talk with somebody.</summary>
    internal static Errand? LeadingTo(Player player, string person) => OpenTo(player).FirstOrDefault(errand =>
        errand.Steps.ContainsKey(person) && StateOf(player).Open[errand.Number].GetValueOrDefault(person) == 0);

    /// <summary>What somebody would ask for now.</summary>
    internal static Errand? OfferedBy(Player player, string person, bool isFavour = false) => Errand.All.Values.FirstOrDefault(errand =>
        errand.By == person && errand.IsFavour == isFavour && !StateOf(player).Done.Contains(errand.Number) && IsNext(errand, StateOf(player)));

    /// <summary>What somebody would do again with what a player has now.</summary>
    internal Errand? TradedBy(Player player, string person) => Errand.All.Values.FirstOrDefault(errand =>
        errand.By == person && errand.IsTrade && IsNext(errand, StateOf(player))
        && errand.Steps.All(step => belongings.CountOwn(player, step.Key) >= step.Value));

    internal void Take(Player player, Errand errand)
    {
        var state = StateOf(player);
        if (!IsNext(errand, state))
            return;

        state.Open[errand.Number] = [];
        state.Begun[errand.Number] = (int)room.UnixTime;
        if (errand.Seconds > 0)
            state.Left[errand.Number] = errand.Seconds;
        var taken = Describe([errand.Number], state);
        taken.IsAccept = 1;
        player.Send(ServerMessageID.ServerTaskScheduleNtf, taken);
        Took?.Invoke(player, errand);
        player.Save();

        foreach (string what in errand.Steps.Keys)
            CountOwned(player, errand, what);
    }

    /// <summary>What one has already, or from a friend, needn't be found again.</summary>
    void CountOwned(Player player, Errand errand, string what)
    {
        int more = belongings.CountOwn(player, what) - StateOf(player).Open[errand.Number].GetValueOrDefault(what);
        if (more > 0)
            Advance(player, errand, what, more);
    }

    internal void Finish(Player player, Errand errand)
    {
        var state = StateOf(player);
        if (!state.Open.ContainsKey(errand.Number) || !IsDone(errand, state) || !CanPay(player, errand))
            return;
        if (errand.Keeps)
        {
            // What was done stays done: who has eaten some of it hands over what is left.
            foreach (var (what, count) in errand.Steps)
                belongings.Take(player, what, Math.Min(count, belongings.Count(player, what)));
        }
        state.Forget(errand);
        state.Done.Add(errand.Number);
        player.Send(ServerMessageID.ServerTaskRewadNtf, new Server_TaskRewad_Ntf
        {
            TaskId = errand.Number,
            Rewards = { errand.Gifts.Select(gift => new Task_Rewad { Type = Item, Id = gift.Key, Count = gift.Value }) },
        });
        Tell(player, errand, Complete);
        Tell(player, errand, Finished);
        TakeNext(player, state);
        foreach (var (what, count) in errand.Gifts)
            belongings.GiveOrDrop(player, what, count);
        Servers.Experience.Gain(player, Experience);
        Ended?.Invoke(player);
    }

    /// <summary>Another role of the player may have spent meanwhile what this one has had when they came to terms.</summary>
    bool CanPay(Player player, Errand errand) => !errand.IsTrade || belongings.Has(player, errand.Steps);

    static void Fail(Player player, Errand errand)
    {
        var state = StateOf(player);
        state.Forget(errand);
        Tell(player, errand, Failed);
        player.Save();
    }

    static ErrandsRecord StateOf(Player player) => player.Role.Part<ErrandsRecord>("errands");

    static bool IsNext(Errand errand, ErrandsRecord state) => !state.Open.ContainsKey(errand.Number)
        && (errand.IsTrade || !state.Done.Contains(errand.Number)) && (errand.After == 0 || state.Done.Contains(errand.After));

    static bool IsDone(Errand errand, ErrandsRecord state) =>
        errand.Steps.All(step => state.Open[errand.Number].GetValueOrDefault(step.Key) >= step.Value);

    static void Tell(Player player, Errand errand, int status) => player.Send(ServerMessageID.ServerTaskScheduleNtf,
        new Server_TaskSchedule_Ntf { IsAccept = 1, Tasks = { new Task_Entry { TaskId = errand.Number, Status = status } } });

    /// <summary>What is clear by itself.</summary>
    void TakeNext(Player player, ErrandsRecord state)
    {
        foreach (var errand in Errand.All.Values)
        {
            if (errand.By == null && IsNext(errand, state))
                Take(player, errand);
        }
    }

    static Server_TaskSchedule_Ntf Describe(IEnumerable<int> errands, ErrandsRecord state) => new()
    {
        Tasks =
        {
            from number in errands
            where Errand.All.ContainsKey(number)
            let errand = Errand.All[number]
            from step in errand.Steps
            select Describe(errand, step.Key, state, IsDone(errand, state) ? Complete : InProgress),
        },
    };

    static Task_Entry Describe(Errand errand, string what, ErrandsRecord state, int status) => new()
    {
        TaskId = errand.Number,
        ObjectiveId = what,
        Count = errand.Steps[what],
        CurCount = state.Open[errand.Number].GetValueOrDefault(what),
        Status = status,
        Begintime = state.Begun.GetValueOrDefault(errand.Number),
        Countdown = (int)state.Left.GetValueOrDefault(errand.Number),
    };

    sealed class ErrandsRecord
    {
        /// <summary>How often each step of those that aren't finished was done.</summary>
        public Dictionary<int, Dictionary<string, int>> Open { get; init; } = [];

        /// <summary>When they were, in seconds since 1970: clients follow the latest.</summary>
        public Dictionary<int, int> Begun { get; init; } = [];

        /// <summary>The seconds for those that must be done in time.</summary>
        public Dictionary<int, double> Left { get; init; } = [];

        public HashSet<int> Done { get; init; } = [];

        public void Forget(Errand errand)
        {
            Open.Remove(errand.Number);
            Begun.Remove(errand.Number);
            Left.Remove(errand.Number);
        }
    }
}
