using Engine;
using PallixResource;

namespace Game;

/// <summary>Reads the tasks that designers have written.</summary>
static class TaskData
{
    public static Dictionary<int, TaskItem> LoadTaskDataFromExcel()
    {
        var tasks = new Dictionary<int, TaskItem>();
        foreach (var row in DBManager.Getinstance().GetResTaskList().dictTable.Values.Cast<ResTask>())
            tasks.TryAdd(row.ID, Read(row));
        return tasks;
    }

    static TaskItem Read(ResTask row)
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
        LoadTableStr(row, row.Toast, "toast", (_, cell) => task.toast = new TaskToast(
            cell.Integer(1), cell.Integer(2), cell.Integer(3), cell.Integer(4), cell.Integer(5)));
        LoadTableStr(row, row.Require, "require", (place, cell) =>
        {
            if (cell.Count > 0)
                task.taskLimitDic[place] = new TaskLimit(cell.Integer(1), cell.Text(2), [.. ListOf(row, cell.Table(3), "限制").Select(text => text ?? "")]);
        });
        LoadTableStr(row, row.Objective, "objective", (_, cell) => task.taskTargetList.Add(new TaskTarget(
            cell.Integer(1), cell.Text(2), cell.Integer(3), cell.Text(4), cell.Text(5), cell.Text(6) ?? "", cell.Text(7) ?? "",
            cell.Integer(8), cell.Integer(9), cell.Text(10) ?? "")));
        LoadTableStr(row, row.Reward, "reward", (_, cell) => task.taskRewardList.Add(ReadReward(cell)));
        LoadTableStr(row, row.Prereward, "prereward", (_, cell) => task.taskPreRewardList.Add(ReadReward(cell)));
        LoadTableStr(row, row.Failure, "failure", (place, cell) =>
            task.taskFailureDic[place] = new TaskFailure(cell.Integer(1), ListOf(row, cell.Table(2), "失败")));
        return task;
    }

    /// <summary>A cell has several entries; one that can't be read doesn't spoil the others.</summary>
    /// <param name="take">Gets the place of each, from 1, empty ones counted.</param>
    static void LoadTableStr(ResTask row, string cell, string field, Action<int, LuaLiteral> take)
    {
        string[] entries = cell.Split(';');
        for (int i = 0; i < entries.Length; i++)
        {
            if (entries[i].Length == 0)
                continue;
            try
            {
                take(i + 1, LuaLiteral.Parse(entries[i]));
            }
            catch (FormatException e)
            {
                Log.Error($"任务配置有问题，id:{row.ID}table: {field}", e);
            }
        }
    }

    static TaskReward ReadReward(LuaLiteral cell) => new(cell.Integer(1), cell.Text(2), cell.Integer(3), cell.Integer(4));

    static List<string?> ListOf(ResTask row, LuaLiteral? list, string condition)
    {
        if (list == null)
            throw new FormatException($"联系该任务配置策划， taskID:{row.ID}{condition}条件参数配置有问题，导致解析失败");
        return [.. Enumerable.Range(1, list.Count).Select(list.Text)];
    }
}
