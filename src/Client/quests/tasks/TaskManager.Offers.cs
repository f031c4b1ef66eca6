using System.Globalization;
using Engine;
using Tovrin;

namespace Game;

/// <summary>The tasks that the people around may give to the player now. Only at home and in his own world they do.</summary>
public partial class TaskManager
{
    /// <summary>Of <see cref="TaskItem.repeated"/>: who has finished it may take it again.</summary>
    const int AgainAndAgain = -3;

    const int OfferedAtHome = 2;

    /// <summary>Of a limit: what time of the day it must be.</summary>
    const int HourLimit = 1;

    /// <summary>By who offers them, then by their type.</summary>
    public Dictionary<string, Dictionary<int, List<TaskItem>>> PublishDict { get; } = [];

    static string Hour => Game.GameData.CurLevelData.weatherData.DayType.ToString();

    public void RefreshPublishDict()
    {
        PublishDict.Clear();
        var world = Game.GameData.CurLevelData.CurPlayModel;
        if (world is not (WorldType.WorldPersonal or WorldType.WorldHome))
            return;
        foreach (var task in TotalDict.Values)
        {
            if (task.publishNpc.Length == 0 || ActiveDict.ContainsKey(task.id) || !Game.NpcManager.NpcIsExistCurrentWorld(task.publishNpc)
                || CompleteDict.ContainsKey(task.id) && task.repeated != AgainAndAgain || !IsPublish(task))
                continue;
            if (!PublishDict.TryGetValue(task.publishNpc, out var types))
                PublishDict[task.publishNpc] = types = [];
            if (!types.TryGetValue(task.type, out var offers))
                types[task.type] = offers = [];
            offers.Add(task);
            if (world == WorldType.WorldHome)
                GameEvents.PublishTaskChangeMsg.Raise();
        }
    }

    public void RefreshPublishDictEvent()
    {
        RefreshPublishDict();
        RefreshTaskTypeDict();
    }

    /// <summary>What somebody offers at home.</summary>
    public List<TaskItem> GetHomeTask(string npc) =>
        PublishDict.GetValueOrDefault(npc)?.GetValueOrDefault(OfferedAtHome) ?? [];

    /// <summary>Whether all is as it must be before the task is offered.</summary>
    public bool IsPublish(TaskItem? task) => task != null && task.taskLimitDic.Values.All(Holds);

    /// <summary>What the sign over somebody's head goes by. There a limit that names nothing doesn't count.</summary>
    public bool MayBeOffered(TaskItem task) => task.taskLimitDic.Values.All(limit =>
        limit.paraList.Count == 0 || (limit.type == HourLimit ? limit.paraList.TrueForAll(static hour => hour == Hour) : Holds(limit)));

    /// <summary>It is no longer offered.</summary>
    public void RemoveItemFromPublicDict(TaskItem task) =>
        PublishDict.GetValueOrDefault(task.publishNpc)?.GetValueOrDefault(task.type)?.RemoveAll(offer => offer.id == task.id);

    static Dictionary<string, Dictionary<int, List<TaskItem>>> ByNpc(IEnumerable<TaskItem> tasks) =>
        tasks.Where(static task => task.publishNpc.Length > 0).GroupBy(static task => task.publishNpc).ToDictionary(
            static npc => npc.Key, static npc => npc.GroupBy(static task => task.type).ToDictionary(static type => type.Key, static type => type.ToList()));

    bool Holds(TaskLimit limit)
    {
        const int nothing = 2;
        const int finished = 3;
        const int prestige = 4;
        const int level = 5;
        const int item = 6;
        bool isNumber = int.TryParse(limit.id, CultureInfo.InvariantCulture, out int number);
        switch (limit.type)
        {
            case HourLimit:
                return limit.paraList.Count == 0 || limit.paraList[0] == Hour;
            case nothing:
                return true;
            case finished:
                return limit.paraList.TrueForAll(id => !int.TryParse(id, out int task) || CompleteDict.ContainsKey(task));
            case prestige:
                return !isNumber || !Game.GameData.PrestigeData.prestigeLevelDic.TryGetValue(number, out int reached)
                    || IsWithin(reached, limit.paraList);
            case level:
                return !isNumber || Game.UnitManager.Self is { Alive: true } player && player.Data.Prop[ValueType.PropNewLevel] >= number;
            case item:
                var bags = Game.GameData.Self.BagData;
                return bags.FindItem(number) > 0 || bags.FindItem(limit.id ?? "") > 0;
            default:
                Log.Error($"未约定的RequestType：{limit.type}");
                return true;
        }
    }

    /// <param name="range">Low, high, and which of them belong to it.</param>
    static bool IsWithin(int value, List<string> range)
    {
        if (range.Count < 3 || !int.TryParse(range[2], out int bounds))
            return true;
        int.TryParse(range[0], out int low);
        int.TryParse(range[1], out int high);
        return bounds switch
        {
            1 => low < value && value < high,
            2 => low <= value && value <= high,
            3 => low <= value && value < high,
            4 => low < value && value <= high,
            _ => true,
        };
    }
}
