using System.Globalization;
using Clientsave;
using Tovrin;

namespace Game;

/// <summary>
/// Lessons for beginners. In each dungeon, some start when the player needs them, and others follow each other. The server saves
/// which ones are finished.
/// </summary>
[ForScripts]
public sealed class BeginnerGuideManager
{
    /// <summary>The type of lessons that belong to a dungeon.</summary>
    const int DungeonLesson = 1;

    /// <summary>Dungeons whose progress isn't saved.</summary>
    static readonly int[] nodesNotSave = [2002, 2004, 2006, 2007, 2009];

    /// <summary>Lessons in a fixed order. Only the first is checked.</summary>
    readonly List<BGuideNode> bgNodeOnLine = [];

    /// <summary>Lessons that start when the player needs them.</summary>
    readonly List<BGuideNode> bgNodeDiscrete = [];

    /// <summary>The running lesson.</summary>
    BGuideNode? nodeInitiative;

    public bool IsBGuideIng => nodeInitiative != null;

    static GameApp Game => GameApp.Instance;

    static LevelData Level => Game.GameData.CurLevelData;

    static GuideNodeScheduleInfo? Progress =>
        Game.GameData.SettingData.Get<GuideNodeSchedule>()?.Info.FirstOrDefault(static info => info.TranscriptID == Level.CurDungeonID);

    /// <summary>Called when the player has entered a room.</summary>
    public void LoadGuideData()
    {
        nodeInitiative?.Destroy();
        nodeInitiative?.ReleaseConditions();
        nodeInitiative = null;
        foreach (var node in bgNodeOnLine.Concat(bgNodeDiscrete))
            node.ReleaseConditions();
        bgNodeOnLine.Clear();
        bgNodeDiscrete.Clear();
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
                (isOrdered ? bgNodeOnLine : bgNodeDiscrete).Add(new BGuideNode(row));
        }
    }

    public void Update()
    {
        if (Game.StoryManager.UIHideInStory)
            return;
        if (nodeInitiative != null)
        {
            Update(nodeInitiative);
            return;
        }
        if (bgNodeOnLine.Count > 0)
            Update(bgNodeOnLine[0]);

        // A running lesson isn't interrupted by the next one.
        for (int i = 0; i < bgNodeDiscrete.Count && nodeInitiative == null; i++)
            Update(bgNodeDiscrete[i]);
    }

    /// <summary>Starts a lesson now, if its conditions allow it.</summary>
    /// <param name="callback">Called when the lesson has ended.</param>
    public bool ForceStartGuide(int id, Action? callback)
    {
        var node = bgNodeOnLine.Find(node => node.Id == id) ?? bgNodeDiscrete.Find(node => node.Id == id);
        if (node == null && DBManager.Getinstance().GetResGuideStep(id) is { } row)
            node = new BGuideNode(row);
        if (node == null)
            return false;
        node.State = BGuideNodeStateE.Enable;
        if (node.CanStart)
            return Start(node, callback);
        if (!bgNodeOnLine.Contains(node) && !bgNodeDiscrete.Contains(node))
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
        bgNodeOnLine.Remove(node);
        bgNodeDiscrete.Remove(node);
        (node.State, node.CallBack, nodeInitiative) = (BGuideNodeStateE.Start, callback, node);
        node.DoNextAction();
        return true;
    }

    public void OnSkipNode(BGuideNode? node)
    {
        if (node == null)
            return;
        node.Destroy();
        node.ReleaseConditions();
        node.State = BGuideNodeStateE.End;
        bgNodeOnLine.Remove(node);
        bgNodeDiscrete.Remove(node);
        if (Level.CurPlayModel != WorldType.WorldTrain && !nodesNotSave.Contains(Level.CurDungeonID))
            SaveGuideNode(node.Id, node.Index >= 0);
    }

    public void OnCompelteNode()
    {
        if (nodeInitiative is not { } node)
            return;
        nodeInitiative = null;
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
        if (nodeInitiative is not { } earlier)
            return;
        nodeInitiative = null;
        earlier.Destroy();
        earlier.State = BGuideNodeStateE.Enable;
        if (earlier.Index < 0)
            bgNodeDiscrete.Add(earlier);
        else
            bgNodeOnLine.Insert(0, earlier);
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
            if (node.State != BGuideNodeStateE.End && node != nodeInitiative && node.IsOver)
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
