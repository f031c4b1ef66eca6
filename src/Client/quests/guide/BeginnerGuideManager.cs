using System.Globalization;
using Clientsave;
using Tovrin;

namespace Game;

/// <summary>
/// Lessons for beginners. In each dungeon, some follow each other in a fixed order, and others start whenever the player needs them.
/// The server saves which ones are finished.
/// </summary>
[ForScripts]
public sealed class BeginnerGuideManager
{
    /// <summary>The type of lessons that belong to a dungeon.</summary>
    const int DungeonLesson = 1;

    /// <summary>Dungeons whose progress isn't saved.</summary>
    static readonly int[] unsavedDungeons = [2002, 2004, 2006, 2007, 2009];

    /// <summary>Lessons in a fixed order. Only the first is checked.</summary>
    readonly List<BGuideNode> orderedLessons = [];

    /// <summary>Lessons that start when the player needs them.</summary>
    readonly List<BGuideNode> unorderedLessons = [];

    BGuideNode? runningLesson;

    public bool IsBGuideIng => runningLesson != null;

    static GameApp Game => GameApp.Instance;

    static LevelData Level => Game.GameData.CurLevelData;

    static GuideNodeScheduleInfo? Progress =>
        Game.GameData.SettingData.Get<GuideNodeSchedule>()?.Info.FirstOrDefault(static info => info.TranscriptID == Level.CurDungeonID);

    /// <summary>Called when the player has entered a room.</summary>
    public void LoadGuideData()
    {
        runningLesson?.Destroy();
        runningLesson?.ReleaseConditions();
        runningLesson = null;
        foreach (var node in orderedLessons.Concat(unorderedLessons))
            node.ReleaseConditions();
        orderedLessons.Clear();
        unorderedLessons.Clear();
        Game.DispatchEvent(GameMessage.BGuide_Msg_GuideNode_Complete);
        var tables = DBManager.Getinstance();
        var progress = Progress;
        int lastFinished = progress == null ? -1 : tables.GetResGuideStep(progress.SeqId)?.Index ?? -1;
        foreach (var row in tables.GetResGuideStepList().Rows)
        {
            bool isOrdered = row.Index >= 0;
            bool isFinished = isOrdered ? row.Index <= lastFinished : progress?.UnSeqId.Contains(row.Id) == true;
            if (!isFinished && row.Type == DungeonLesson
                && row.WorldType == (int)Level.CurPlayModel && row.TranscriptID == Level.CurDungeonID)
                (isOrdered ? orderedLessons : unorderedLessons).Add(new BGuideNode(row));
        }
    }

    public void Update()
    {
        if (Game.StoryManager.UIHideInStory)
            return;
        if (runningLesson != null)
        {
            Update(runningLesson);
            return;
        }
        if (orderedLessons.Count > 0)
            Update(orderedLessons[0]);

        // A running lesson isn't interrupted by the next one.
        for (int i = 0; i < unorderedLessons.Count && runningLesson == null; i++)
            Update(unorderedLessons[i]);
    }

    /// <summary>Starts a lesson now, if its conditions allow it.</summary>
    /// <param name="callback">Called when the lesson has ended.</param>
    public bool ForceStartGuide(int id, Action? callback)
    {
        var node = orderedLessons.Find(node => node.Id == id) ?? unorderedLessons.Find(node => node.Id == id);
        if (node == null && DBManager.Getinstance().GetResGuideStep(id) is { } row)
            node = new BGuideNode(row);
        if (node == null)
            return false;
        node.State = BGuideNodeStateE.Enable;
        if (node.CanStart)
            return Start(node, callback);
        if (!orderedLessons.Contains(node) && !unorderedLessons.Contains(node))
            node.ReleaseConditions();
        return false;
    }

    bool Start(BGuideNode node, Action? callback)
    {
        if (node.IsOver)
        {
            OnSkipNode(node);
            return false;
        }
        InterruptLesson();
        orderedLessons.Remove(node);
        unorderedLessons.Remove(node);
        (node.State, node.CallBack, runningLesson) = (BGuideNodeStateE.Start, callback, node);
        node.DoNextAction();
        return true;
    }

    /// <summary>Ends a lesson for good, whether the player has completed it or doesn't need it.</summary>
    public void OnSkipNode(BGuideNode? node)
    {
        if (node == null)
            return;
        node.Destroy();
        node.ReleaseConditions();
        node.State = BGuideNodeStateE.End;
        orderedLessons.Remove(node);
        unorderedLessons.Remove(node);
        if (Level.CurPlayModel != WorldType.WorldTrain && !unsavedDungeons.Contains(Level.CurDungeonID))
            SaveGuideNode(node.Id, node.Index >= 0);
    }

    public void OnCompelteNode()
    {
        if (runningLesson is not { } node)
            return;
        runningLesson = null;
        OnSkipNode(node);
        node.CallBack?.Invoke();
        Game.DispatchEvent(GameMessage.BGuide_Msg_GuideNode_Complete, node.Id);
    }

    /// <param name="isLine">Whether the lesson belongs to the lessons in a fixed order.</param>
    public void SaveGuideNode(int guideID, bool isLine)
    {
        int dungeon = Level.CurDungeonID;
        Game.GameData.SettingData.Change<GuideNodeSchedule>(record =>
        {
            var info = record.Info.FirstOrDefault(info => info.TranscriptID == dungeon);
            if (info == null)
                record.Info.Add(info = new GuideNodeScheduleInfo { TranscriptID = dungeon });
            if (isLine)
                info.SeqId = guideID;
            else if (!info.UnSeqId.Contains(guideID))
                info.UnSeqId.Add(guideID);
        });
    }

    /// <summary>For scripts: resets the progress of the current dungeon.</summary>
    public void ResetGuideNode()
    {
        if (Progress is { } progress)
            Game.GameData.SettingData.Change<GuideNodeSchedule>(record => record.Info.Remove(progress));
    }

    public UnitBase? GetNearestPrefabByPrefab(string prefab) => Game.UnitManager.GetNearest(prefab);

    /// <param name="text">Such as "[1,2]". What isn't a number counts as 0.</param>
    /// <returns>Null for an empty text.</returns>
    public List<int>? GetIntArrByTable(string text) => text.Length < 2 ? null
        : [.. text[1..^1].Split(',').Select(static piece => int.TryParse(piece, CultureInfo.InvariantCulture, out int number) ? number : 0)];

    /// <summary>Stops the running lesson, because another one starts. It can start again later, but its callback is called now.</summary>
    void InterruptLesson()
    {
        if (runningLesson is not { } earlier)
            return;
        runningLesson = null;
        earlier.Destroy();
        earlier.State = BGuideNodeStateE.Enable;
        if (earlier.Index < 0)
            unorderedLessons.Add(earlier);
        else
            orderedLessons.Insert(0, earlier);
        earlier.CallBack?.Invoke();
    }

    void Update(BGuideNode node)
    {
        if (node.State == BGuideNodeStateE.Start && node.IsOver)
        {
            OnCompelteNode();
        }
        else if (node.State == BGuideNodeStateE.Enable)
        {
            if (node.HasStart && node.CanStart)
                StartOrQueue(node);
            if (node.State != BGuideNodeStateE.End && node != runningLesson && node.IsOver)
                OnSkipNode(node);
        }
    }

    /// <summary>Lessons that cover the screen wait in the event queue.</summary>
    void StartOrQueue(BGuideNode node)
    {
        if (node.HasUI)
        {
            node.State = BGuideNodeStateE.Pending;
            Game.EventManager.DispatchQueueEvent(EventQueueName.EventNodeBeginnerGuide, node.Id);
        }
        else
        {
            Start(node, callback: null);
        }
    }
}
