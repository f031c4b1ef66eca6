using Tovrin;

namespace Servers;

/// <summary>
/// What players are asked to do, one thing after the other, and how far they are. Who does something that may count says so
/// with <see cref="Did"/>.
/// </summary>
public sealed class Errands : Subject
{
    const int Complete = 0;
    const int InProgress = 1;
    const int Finished = 4;

    /// <summary>Of rewards: an item by its template's name.</summary>
    const int Item = 1;

    readonly Belongings belongings;

    public Errands(Belongings belongings)
    {
        this.belongings = belongings;
        belongings.Got += Did;
    }

    public override void Enter(Player player)
    {
        var state = StateOf(player);
        player.Send(ServerMessageID.ServerAllFinishTaskNtf, new Server_All_FinishTask_Ntf { List = { state.Done } });
        TakeNext(player, state);
        player.Send(ServerMessageID.ServerTaskScheduleNtf, Describe(state.Open.Keys, state));
    }

    /// <summary>A player has come by something, or has done it.</summary>
    /// <param name="what">An item or a creature, or what else errands ask for.</param>
    public void Did(Player player, string what, int count)
    {
        var state = StateOf(player);
        foreach (var (number, done) in state.Open)
        {
            var errand = Errand.All[number];
            if (!errand.Steps.TryGetValue(what, out int wanted) || done.GetValueOrDefault(what) >= wanted)
                continue;
            done[what] = Math.Min(done.GetValueOrDefault(what) + count, wanted);
            player.Send(ServerMessageID.ServerTaskScheduleNtf, new Server_TaskSchedule_Ntf
            {
                IsAccept = 1, Tasks = { Describe(errand, what, done[what]) },
            });
            if (errand.Steps.All(step => done.GetValueOrDefault(step.Key) >= step.Value))
                Finish(player, state, errand);
        }
    }

    static ErrandsRecord StateOf(Player player) => player.Role.Part<ErrandsRecord>("errands");

    void Finish(Player player, ErrandsRecord state, Errand errand)
    {
        state.Open.Remove(errand.Number);
        state.Done.Add(errand.Number);
        player.Send(ServerMessageID.ServerTaskRewadNtf, new Server_TaskRewad_Ntf
        {
            TaskId = errand.Number,
            Rewards = { errand.Gifts.Select(gift => new Task_Rewad { Type = Item, Id = gift.Key, Count = gift.Value }) },
        });
        foreach (int status in new[] { Complete, Finished })
            player.Send(ServerMessageID.ServerTaskScheduleNtf, new Server_TaskSchedule_Ntf
            {
                IsAccept = 1, Tasks = { new Task_Entry { TaskId = errand.Number, Status = status } },
            });
        TakeNext(player, state);
        var next = Describe(state.Open.Keys, state);
        next.IsAccept = 1;
        player.Send(ServerMessageID.ServerTaskScheduleNtf, next);
        foreach (var (what, count) in errand.Gifts)
            belongings.Give(player, what, count);
        player.Save();
    }

    /// <summary>What one has already needn't be found again.</summary>
    void TakeNext(Player player, ErrandsRecord state)
    {
        foreach (var errand in Errand.All.Values)
        {
            if (state.Done.Contains(errand.Number) || state.Open.ContainsKey(errand.Number)
                || errand.After != 0 && !state.Done.Contains(errand.After))
                continue;
            state.Open[errand.Number] = errand.Steps.ToDictionary(
                step => step.Key, step => Math.Min(belongings.Count(player, step.Key), step.Value - 1));
        }
    }

    static Server_TaskSchedule_Ntf Describe(IEnumerable<int> errands, ErrandsRecord state) => new()
    {
        Tasks =
        {
            from number in errands
            let errand = Errand.All[number]
            from step in errand.Steps
            select Describe(errand, step.Key, state.Open[number].GetValueOrDefault(step.Key)),
        },
    };

    static Task_Entry Describe(Errand errand, string what, int done) => new()
    {
        TaskId = errand.Number, ObjectiveId = what, Count = errand.Steps[what], CurCount = done, Status = InProgress,
    };

    sealed class ErrandsRecord
    {
        /// <summary>How often each step of those that aren't done was done.</summary>
        public Dictionary<int, Dictionary<string, int>> Open { get; init; } = [];

        public HashSet<int> Done { get; init; } = [];
    }
}
