using System.Globalization;
using Engine;
using Tovrin;

namespace Game;

// The quests that nearby NPCs offer. They only do so at home and in the player's own world.
public partial class TaskManager
{
    /// <summary>The value of <see cref="TaskItem.repeated"/> for repeatable quests.</summary>
    const int Repeatable = -3;

    /// <summary>The <see cref="TaskItem.type"/> of quests that NPCs offer at home.</summary>
    const int OfferedAtHome = 2;

    /// <summary>The <see cref="TaskLimit.type"/> of conditions on the time of day.</summary>
    const int TimeLimit = 1;

    /// <summary>The offered quests, by NPC, then by type.</summary>
    public Dictionary<string, Dictionary<int, List<TaskItem>>> PublishDict { get; } = [];

    static string TimeOfDay => Game.GameData.CurLevelData.weatherData.DayType.ToString();

    public void RefreshPublishDict()
    {
        PublishDict.Clear();
        var world = Game.GameData.CurLevelData.CurPlayModel;
        if (world is not (WorldType.WorldPersonal or WorldType.WorldHome))
            return;
        foreach (var task in TotalDict.Values)
        {
            if (task.publishNpc.Length == 0 || ActiveDict.ContainsKey(task.id) || !Game.NpcManager.NpcIsExistCurrentWorld(task.publishNpc)
                || CompleteDict.ContainsKey(task.id) && task.repeated != Repeatable || !IsPublish(task))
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

    /// <summary>The quests that an NPC offers at home.</summary>
    public List<TaskItem> GetHomeTask(string npc) =>
        PublishDict.GetValueOrDefault(npc)?.GetValueOrDefault(OfferedAtHome) ?? [];

    /// <summary>Whether all conditions for offering the quest hold.</summary>
    public bool IsPublish(TaskItem? task) => task != null && task.taskLimitDic.Values.All(Holds);

    /// <summary>The check for the icon above an NPC. It ignores conditions without parameters.</summary>
    public bool MayBeOffered(TaskItem task) => task.taskLimitDic.Values.All(limit =>
        limit.paraList.Count == 0 || (limit.type == TimeLimit ? limit.paraList.TrueForAll(static time => time == TimeOfDay) : Holds(limit)));

    public void RemoveItemFromPublicDict(TaskItem task) =>
        PublishDict.GetValueOrDefault(task.publishNpc)?.GetValueOrDefault(task.type)?.RemoveAll(offer => offer.id == task.id);

    static Dictionary<string, Dictionary<int, List<TaskItem>>> ByNpc(IEnumerable<TaskItem> tasks) =>
        tasks.Where(static task => task.publishNpc.Length > 0).GroupBy(static task => task.publishNpc).ToDictionary(
            static npc => npc.Key, static npc => npc.GroupBy(static task => task.type).ToDictionary(static type => type.Key, static type => type.ToList()));

    bool Holds(TaskLimit limit)
    {
        const int always = 2;
        const int finished = 3;
        const int prestige = 4;
        const int level = 5;
        const int item = 6;
        bool isNumber = int.TryParse(limit.id, CultureInfo.InvariantCulture, out int number);
        switch (limit.type)
        {
            case TimeLimit:
                return limit.paraList.Count == 0 || limit.paraList[0] == TimeOfDay;
            case always:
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
                Log.Error($"未约定的RequestType：{limit.type}"); // "Unknown type of condition"
                return true;
        }
    }

    /// <param name="range">Minimum, maximum, and which of them are included.</param>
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
