using Engine;
using Engine.Scripting;
using PallixResource;

namespace Game;

/// <summary>Parses the quests in the tables.</summary>
sealed class TaskData : IDisposable
{
    readonly LuaCells cells = new();

    /// <summary>Reads all quests. Without the table, there are none.</summary>
    public static Dictionary<int, TaskItem> LoadTaskDataFromExcel()
    {
        using var data = new TaskData();
        var tasks = new Dictionary<int, TaskItem>();
        try
        {
            foreach (var row in DBManager.Getinstance().GetResTaskList().Rows)
                tasks.TryAdd(row.ID, data.Read(row));
        }
        catch (InvalidDataException e)
        {
            Log.Error("There are no quests", e);
        }
        return tasks;
    }

    public void Dispose() => cells.Dispose();

    TaskItem Read(ResTask row)
    {
        var task = new TaskItem
        {
            id = row.ID,
            type = row.Type,
            worldType = row.Worldtype,
            subType = row.Subtype,
            autosubmit = row.Autosubmit,
            title = row.Title,
            taskNpc = row.Npc,
            repeated = row.Repeated,
            publishNpc = row.Publishnpc,
            taskNpcIcon = row.Npcicon,
            description = row.Description,
            finishDesc = row.Finishdesc,
            finishTrackDesc = row.Finishtrackdesc,
            taskMap = row.Map,
        };
        LoadTableStr(row, row.Toast, "toast", (_, entry) => task.toast = new TaskToast(
            entry.Integer(1), entry.Integer(2), entry.Integer(3), entry.Integer(4), entry.Integer(5)));
        LoadTableStr(row, row.Require, "require", (index, entry) =>
        {
            if (entry.Count > 0)
                task.taskLimitDic[index] = new TaskLimit(entry.Integer(1), entry.Text(2), [.. ListOf(row, entry, 3, "限制").Select(text => text ?? "")]);
        });
        LoadTableStr(row, row.Objective, "objective", (_, entry) => task.taskTargetList.Add(new TaskTarget(
            entry.Integer(1), entry.Text(2), entry.Integer(3), entry.Text(4), entry.Text(5), entry.Text(6) ?? "", entry.Text(7) ?? "",
            entry.Integer(8), entry.Integer(9), entry.Text(10) ?? "")));
        LoadTableStr(row, row.Reward, "reward", (_, entry) => task.taskRewardList.Add(ReadReward(entry)));
        LoadTableStr(row, row.Prereward, "prereward", (_, entry) => task.taskPreRewardList.Add(ReadReward(entry)));
        LoadTableStr(row, row.Failure, "failure", (index, entry) =>
            task.taskFailureDic[index] = new TaskFailure(entry.Integer(1), ListOf(row, entry, 2, "失败")));
        return task;
    }

    /// <summary>Reads the entries of a cell, except invalid ones.</summary>
    /// <param name="addEntry">Called with each entry's position, from 1, and values. Empty entries are counted, but skipped.</param>
    void LoadTableStr(ResTask row, string cell, string field, Action<int, Entry> addEntry)
    {
        string[] entries = cell.Split(';');
        for (int i = 0; i < entries.Length; i++)
        {
            if (entries[i].Length == 0)
                continue;
            try
            {
                addEntry(i + 1, new Entry(cells.Read<LuaTable>(entries[i])));
            }
            catch (Exception e) when (e is LuaException or ArgumentException or FormatException)
            {
                Log.Error($"任务配置有问题，id:{row.ID}table: {field}", e); // "This quest is invalid"
            }
        }
    }

    static TaskReward ReadReward(Entry entry) => new(entry.Integer(1), entry.Text(2), entry.Integer(3), entry.Integer(4));

    /// <param name="condition">"限制" (requirement) or "失败" (failure), for the error message.</param>
    static List<string?> ListOf(ResTask row, Entry entry, int index, string condition)
    {
        if (entry.List(index) is not { } list)
            throw new FormatException($"联系该任务配置策划， taskID:{row.ID}{condition}条件参数配置有问题，导致解析失败"); // "Invalid conditions"
        return [.. Enumerable.Range(1, list.Count).Select(list.Text)];
    }

    /// <summary>Values by their positions, from 1. What is missing or of another type is 0 or null. Named values are ignored.</summary>
    sealed class Entry(LuaTable values)
    {
        /// <summary>The last position with a value. The length of a Lua table with gaps can be smaller.</summary>
        public int Count => (int)values.Pairs().Select(static pair => pair.Key).OfType<long>().DefaultIfEmpty().Max();

        public int Integer(int index) => values.TryGet(index, out int number) ? number : 0;

        public string? Text(int index) => values.TryGet(index, out string? text) ? text : null;

        public Entry? List(int index) => values.TryGet(index, out LuaTable? list) ? new Entry(list!) : null;
    }
}
