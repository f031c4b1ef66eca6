using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using Engine;
using PallixResource;

namespace Game;

/// <summary>The player's progress in a dungeon. Scripts set it.</summary>
[ForScripts]
public enum DugeonCompletedStatus
{
    Nomal,
    UnCompleted,
    Completed,
}

/// <summary>A dungeon that the player can choose.</summary>
[ForScripts]
public sealed class DugeonInfo
{
    /// <summary>The difficulty of dungeons whose row doesn't contain any: its number, the required player level and its prefab.</summary>
    const string OneLevel = "1,1,\"portal_level\"";

    // The ids of the texts that say what the player still needs.
    const int LevelNeeded = 10000067;
    const int QuestNeeded = 10000068;
    const int DungeonNeeded = 10300131;

    public DugeonInfo(Restranscript row) => Initial(row);

    /// <summary>The text id of the dungeon's name.</summary>
    public int Name => StaticData.Name;

    public int Descript => StaticData.Introduce;

    public Restranscript StaticData { get; private set; }

    public Resevent_ui? EventUI { get; private set; }

    public List<LevelInfo> LevelInfoes { get; } = [];

    /// <summary>Set by scripts.</summary>
    public bool IsVisible { get; set; }

    public DugeonCompletedStatus CompletedStatus { get; set; }

    /// <summary>The condition that <see cref="IsLocked"/> has checked last. Scripts that replace this check set their own.</summary>
    public string LockedReason { get; set; } = "";

    public bool IsMultiMode => StaticData is not { EnterMinxNum: 1, EnterMaxNum: 1 };

    /// <summary>Besides its opening times, a dungeon has one condition. If the table contains none, the dungeon stays locked.</summary>
    public bool IsLocked
    {
        get
        {
            if (Player is not { } player)
                return true;
            HandleTimeLock(out int leftTime);
            if (leftTime != 0)
                return true;
            if (StaticData.NeedMission is not 0 and var task)
            {
                if (GameApp.Instance.TaskManager.GetTaskItemData(task) is { } needed)
                    LockedReason = Text(QuestNeeded, Text(needed.title));
                return !GameApp.Instance.TaskManager.IsTaskCompleted(task);
            }
            if (StaticData.NeedLevel is not 0 and var level)
            {
                LockedReason = Text(LevelNeeded, level);
                return player.Level < level;
            }
            int dungeon = StaticData.NeedCompletedDungeonID;
            if (dungeon == 0)
                return true;
            LockedReason = Text(DungeonNeeded, Text(DBManager.Getinstance().GetRestranscript(dungeon)?.Name ?? 0));
            return GameApp.Instance.GameData.DugeonInfo.ServerDungeonInfo?.InstanceInfo
                .FirstOrDefault(info => info.InstanceId == dungeon) is not { IsPass: true };
        }
    }

    static PlayerSelf? Player => GameApp.Instance.UnitManager.Self is { Alive: true } player ? player : null;

    [MemberNotNull(nameof(StaticData))]
    public void Initial(Restranscript row)
    {
        StaticData = row;
        EventUI = DBManager.Getinstance().GetResevent_ui(row.CommonUi);
        ResetLevelInfo();
    }

    public void ResetLevelInfo()
    {
        LevelInfoes.Clear();
        string levels = StaticData.Difficulty.Length > 0 ? StaticData.Difficulty : OneLevel;
        foreach (string level in levels.Split(';').Where(static level => level.Length > 1))
        {
            if (level.Split(',') is [var number, var needed, .. var named]
                && int.TryParse(number, CultureInfo.InvariantCulture, out int difficulty)
                && int.TryParse(needed, CultureInfo.InvariantCulture, out int playerLevel))
                LevelInfoes.Add(new LevelInfo(StaticData, difficulty, playerLevel, named.FirstOrDefault("")));
            else
                Log.Error($"\"{level}\" is not a valid difficulty of the dungeon {StaticData.ID}");
        }
    }

    public LevelInfo? GetLevelInfo(int level) => LevelInfoes.Find(info => info.Level == level);

    public void Refresh(DugeonCompletedStatus status) => CompletedStatus = status;

    /// <summary>Checks the opening times.</summary>
    /// <param name="leftTime">The seconds until the dungeon opens; 0 if it is open, -1 if it has closed.</param>
    /// <returns>The same, but -1 also for an open dungeon with opening times.</returns>
    public int HandleTimeLock(out int leftTime)
    {
        leftTime = 0;
        if (StaticData.EventStart.Length == 0)
            return 0;
        int now = UtilFunc.ClientNow();
        var days = (Start: UtilFunc.ParseTimeSpane(StaticData.EventStart), End: UtilFunc.ParseTimeSpane(StaticData.EventFinish));
        var hours = (Start: UtilFunc.GetTodayTimeStepment(StaticData.EventStart), End: UtilFunc.GetTodayTimeStepment(StaticData.EventFinish));
        foreach (var (start, end) in new[] { days, hours })
        {
            if (now < start)
            {
                LockedReason = GetTimingContent(now, start);
                return leftTime = start - now;
            }
            if (now > end)
            {
                LockedReason = GetTimingContent(now, end);
                return leftTime = -1;
            }
        }
        LockedReason = GetTimingContent(hours.End, now);
        return -1;
    }

    /// <summary>Scripts replace this to describe the time between two moments, in seconds.</summary>
    public string GetTimingContent(long first, long second) => "";

    static string Text(int key, params object?[] values) => LanguageManager.Instance.GetText(key, values);

    /// <summary>A difficulty of the dungeon.</summary>
    [ForScripts]
    public sealed class LevelInfo
    {
        /// <param name="unlockLevel">The player level that the difficulty requires.</param>
        /// <param name="prefab">The prefab after which the difficulty is named, in quotes, or empty.</param>
        internal LevelInfo(Restranscript dungeon, int level, int unlockLevel, string prefab)
        {
            (Level, UnlockLevel) = (level, unlockLevel);
            PrefabNameKey = DBManager.Getinstance().GetReshomestructure_globalList().FindItemByPrefab(prefab.Replace("\"", ""))?.Name ?? 0;
            HandleScore(dungeon);
        }

        public int Level { get; }

        public int UnlockLevel { get; }

        /// <summary>The text id of the difficulty's name; 0 if it has none.</summary>
        public int PrefabNameKey { get; }

        /// <summary>The times for the rating of a run.</summary>
        public List<int> TimeScoreList { get; } = [];

        public int GameOverTime { get; private set; }

        public bool IsUnlock => Player is not { } player || player.Level >= UnlockLevel;

        public void HandleScore(Restranscript row)
        {
            if (DBManager.Getinstance().GetRestranscript_roledefaultList().GetConfig(row.ID, Level) is not { Evaluate.Length: > 0 } config)
                return;
            GameOverTime = config.EventTime;
            TimeScoreList.AddRange(config.Evaluate.ToIntsOrNone());
        }
    }
}
