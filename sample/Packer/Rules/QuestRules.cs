using System.Text.Json;
using PallixResource;

namespace Packer.Rules;

/// <summary>Quests and the places to which they lead, as clients need them.</summary>
sealed class QuestRules(RuleFolder rules)
{
    /// <summary>The type of most quests.</summary>
    const int Story = 4;

    const int Valley = 3;

    /// <summary>The titles of quests are the texts from this number, their descriptions those from the next.</summary>
    const int FirstTitle = 30002000;
    const int FirstDescription = 30003000;

    readonly ItemRules items = new(rules);
    readonly Dictionary<string, Quest> quests = rules.Read<Dictionary<string, Quest>>("quests");
    readonly Dictionary<string, Goal> goals = rules.Read<Dictionary<string, Goal>>("goals");
    readonly Dictionary<string, Place> places = rules.Read<Dictionary<string, Place>>("questplaces");

    /// <summary>What clients can show at the beginning or end of a quest, with the numbers for it in the tables.</summary>
    enum Scene
    {
        Story = 101,
        Combo = 105,
        Chapter = 110,
        AcceptTips = 111,
        CompleteTips = 112,
        Video = 113,
    }

    /// <summary>The numbers of all texts, and the rules to which they belong.</summary>
    public IEnumerable<(string File, string Rule, int Text)> Texts() =>
    [
        .. quests.Select(quest => ("quests", quest.Key, TitleOf(quest.Value))),
        .. quests.Select(quest => ("quests", quest.Key, DescriptionOf(quest.Value))),
        .. goals.Select(goal => ("goals", goal.Key, goal.Value.Text)),
    ];

    public IEnumerable<ResTask> Quests() => quests.Values.Select(quest => new ResTask
    {
        ID = quest.Id, Title = TitleOf(quest), Description = DescriptionOf(quest), Type = quest.Type, Worldtype = -1,
        Npc = quest.To, Publishnpc = NpcOf(quest),
        Require = NpcOf(quest) == "" ? "" : string.Join(';', ConditionsOf(quest)),
        Objective = string.Join(';', quest.Goals.Select(goal => WriteGoal(goal.Key, goal.Value))),
        Reward = string.Join(';', quest.Gifts.Select(gift => $"1,\"{gift.Key}\",{gift.Value},0").Concat(WriteScenes(quest.Ends))),
        Prereward = string.Join(';', WriteScenes(quest.Begins)),

        // Scenes replace the usual messages. The main window already shows what the player gets.
        Toast = quest.Begins != null ? "1,0,1,0,0" : quest.Ends?.ContainsKey(Scene.CompleteTips) == true ? "0,1,1,0,0" : "0,0,1,0,0",
        Autosubmit = quest.Keeps && !quest.IsFavour && quest.Type == Story ? 2 : 0, Subtype = quest.IsFavour ? 2 : 0,
        Failure = quest.Seconds == 0 ? "" : $"1,{{\"{quest.Seconds}\"}}", Repeated = quest.IsTrade ? -3 : 0,
    });

    /// <summary>The positions on the map to which quests lead.</summary>
    public IEnumerable<ResTask_trace> Destinations() =>
        (from quest in quests.Values let at = quest.At ?? places.GetValueOrDefault(quest.Goals.Keys.First()) where at != null
         select (quest.Id, At: at)).Select((destination, index) => new ResTask_trace
         {
             ID = index + 1, Taskid = $"{destination.Id}", Worldtype = Valley, Xpos = destination.At.X, Zpos = destination.At.Z,
         });

    /// <summary>The areas that clients report to the server when the player enters.</summary>
    public IEnumerable<Restrigger> Areas() =>
        from place in places
        let start = quests.Values.FirstOrDefault(quest => quest.By == place.Key)
        let end = quests.Values.FirstOrDefault(quest => quest.Goals.ContainsKey(place.Key))
        select new Restrigger
        {
            ID = place.Value.Id, Point = 1, Shape = 2, WorldType = Valley, AreaPoint = $"{place.Value.X * 100},{place.Value.Z * 100}",
            AreaRange = $"{place.Value.Size * 100}", Prefab = "\"player\"",
            EnterEvent = start != null ? $"ReceiveTask,{start.Id}" : end != null ? $"SubmitTask,{end.Id}" : "",
        };

    /// <summary>The quests of each NPC. Favours have a row of their own.</summary>
    public IEnumerable<Resnpcscript> Npcs()
    {
        foreach (var (name, npc) in rules.Read<Dictionary<string, Npc>>("npcs"))
        {
            yield return new Resnpcscript
            {
                ID = npc.Number, Prefabs = $"\"{name}\"", TaskSubmit = Write(quest => quest.To == name || quest.Goals.ContainsKey(name)),
                TaskPublish = Write(quest => quest.By == name && !quest.IsTrade), Shop = Write(quest => quest.By == name && quest.IsTrade),
            };
            if (npc.Favours != 0)
                yield return new Resnpcscript { ID = npc.Favours, TaskSubmit = Write(quest => quest.To == name && quest.IsFavour) };
        }
    }

    static int TitleOf(Quest quest) => FirstTitle + quest.Id % 1000;

    static int DescriptionOf(Quest quest) => FirstDescription + quest.Id % 1000;

    string Write(Func<Quest, bool> isChosen) => string.Join(',', quests.Values.Where(isChosen).Select(quest => quest.Id));

    /// <summary>Empty if the quest starts by itself or at a place.</summary>
    string NpcOf(Quest quest) => places.ContainsKey(quest.By) ? "" : quest.By;

    /// <summary>When clients mark the NPC who gives the quest. The servers have the same conditions.</summary>
    IEnumerable<string> ConditionsOf(Quest quest)
    {
        if (quest.After != "")
            yield return $"3,\"\",{{\"{quests[quest.After].Id}\"}}";
        if (quest.Seconds != 0)
            yield return "1,\"\",{\"Day\"}";
    }

    static IEnumerable<string> WriteScenes(Dictionary<Scene, JsonElement>? shown) =>
        (shown ?? []).Select(scene => $"{(int)scene.Key},\"{scene.Value}\",0,0");

    string WriteGoal(string name, int count)
    {
        var goal = goals[name];
        bool isNpc = rules.Exists("npcs", name);
        string icon = goal.Icon ?? (items.Has(name) ? items[name].Icon ?? name : isNpc ? "ui://Common/mark-talk" : "map");
        string seek = goal.Seek ?? (items.Has(name) ? SourceOf(name) : isNpc ? name : "");
        return $"1,\"{name}\",{count},\"\",\"\",\"{seek}\",\"{icon}\",{goal.Text},0,\"\"";
    }

    /// <summary>The plant, rock, creature or structure that gives an item; empty if there is none, or if players need none.</summary>
    string SourceOf(string name)
    {
        var item = items[name];
        return WorldRules.Sources(rules).FirstOrDefault(source => source.SetLoot.Contains($"{{{item.Id},"))?.Name
            ?? item.Cook?.In ?? (item.Craft is { Science: > 0 } ? "workbench" : "");
    }

    /// <param name="After">The quest that must be finished first.</param>
    /// <param name="By">The NPC or place that gives it.</param>
    /// <param name="Begins">What clients show at the beginning.</param>
    /// <param name="At">Where it leads. By default, to the place that is its goal.</param>
    sealed record Quest(
        int Id, Dictionary<string, int> Goals, Dictionary<string, int> Gifts, string After = "", string By = "", string To = "",
        bool Keeps = false, bool IsFavour = false, bool IsTrade = false, int Seconds = 0, int Type = Story, Dictionary<Scene, JsonElement>? Begins = null,
        Dictionary<Scene, JsonElement>? Ends = null, Place? At = null);

    /// <summary>How clients show a goal of quests.</summary>
    /// <param name="Text">The number of its text.</param>
    /// <param name="Icon">By default, that of the item.</param>
    /// <param name="Seek">The unit that the map shows. By default, one that gives the item.</param>
    sealed record Goal(int Text, string? Icon = null, string? Seek = null);

    /// <param name="Size">The diameter.</param>
    sealed record Place(int X, int Z, int Id = 0, int Size = 0);

    sealed record Npc(int Number, int Favours = 0);
}
