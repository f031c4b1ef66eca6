using System.Globalization;
using Clientsave;
using Tovrin;

namespace Game;

/// <summary>
/// Lessons for beginners. In each dungeon some wait until the player needs them, and others come one after the other. The server
/// keeps which ones he has had.
/// </summary>
[ForScripts]
public sealed class BeginnerGuideManager
{
    /// <summary>Of a row: it belongs to a dungeon.</summary>
    const int OfDungeon = 1;

    /// <summary>Here all is taught each time.</summary>
    static readonly int[] nodesNotSave = [2002, 2004, 2006, 2007, 2009];

    /// <summary>They come in this order; only the first is looked at.</summary>
    readonly List<BGuideNode> bgNodeOnLine = [];

    readonly List<BGuideNode> bgNodeDiscrete = [];

    BGuideNode? nodeInitiative;

    public bool IsBGuideIng => nodeInitiative != null;

    static GameApp Game => GameApp.Instance;

    static LevelData Level => Game.GameData.CurLevelData;

    static GuideNodeScheduleInfo? Progress =>
        Game.GameData.SettingData.Get<GuideNodeSchedule>()?.Info.FirstOrDefault(static info => info.TranscriptID == Level.CurDungeonID);

    /// <summary>The player has come into a room.</summary>
    public void LoadGuideData()
    {
        nodeInitiative?.Destroy();
        nodeInitiative?.Forget();
        nodeInitiative = null;
        foreach (var node in bgNodeOnLine.Concat(bgNodeDiscrete))
            node.Forget();
        bgNodeOnLine.Clear();
        bgNodeDiscrete.Clear();
        Game.DispatchEvent(GameMessage.BGuide_Msg_GuideNode_Complete);
        var tables = DBManager.Getinstance();
        var had = Progress;
        int last = had == null ? -1 : tables.GetResGuideStep(had.SeqId)?.Index ?? -1;
        foreach (var row in tables.GetResGuideStepList().Rows)
        {
            if (row.Type != OfDungeon || row.WorldType != (int)Level.CurPlayModel || row.TranscriptID != Level.CurDungeonID
                || (row.Index < 0 ? had?.UnSeqId.Contains(row.Id) == true : row.Index <= last))
                continue;
            (row.Index < 0 ? bgNodeDiscrete : bgNodeOnLine).Add(new BGuideNode(row));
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

        // One that has begun isn't interrupted by the next.
        for (int i = 0; i < bgNodeDiscrete.Count && nodeInitiative == null; i++)
            Update(bgNodeDiscrete[i]);
    }

    /// <summary>Begins a lesson now, if it is of any use.</summary>
    /// <param name="callback">Called when it is over.</param>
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
            node.Forget();
        return false;
    }

    bool Start(BGuideNode node, Action? callback)
    {
        if (node.IsOver)
        {
            OnSkipNode(node);
            return false;
        }
        PutBack();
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
        node.Forget();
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

    /// <param name="isLine">It is one of those that come in order.</param>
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

    /// <summary>For scripts: here the player has had no lesson.</summary>
    public void ResetGuideNode()
    {
        if (Progress is { } had)
            Game.GameData.SettingData.Change<GuideNodeSchedule>(record => record.Info.Remove(had));
    }

    /// <summary>For scripts.</summary>
    public UnitBase? GetNearestPrefabByPrefab(string prefab) => Game.UnitManager.GetNearest(prefab);

    /// <param name="text">Such as "[1,2]". What isn't a number counts as 0.</param>
    /// <returns>Null for an empty text.</returns>
    public List<int>? GetIntArrByTable(string text) => text.Length < 2 ? null
        : [.. text[1..^1].Split(',').Select(static piece => int.TryParse(piece, CultureInfo.InvariantCulture, out int number) ? number : 0)];

    /// <summary>Another lesson is more urgent: this one waits again, and what waits for it goes on.</summary>
    void PutBack()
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
                Begin(node);
            if (node.State != BGuideNodeStateE.End && node != nodeInitiative && node.IsOver)
                OnSkipNode(node);
        }
    }

    /// <summary>What covers the screen waits for its turn.</summary>
    void Begin(BGuideNode node)
    {
        if (node.HasUI)
        {
            node.State = BGuideNodeStateE.Pending;
            Game.EventManager.DispatchQueueEvent(EventQueueName.EventNodeBeginnerGuide, node.Id);
        }
        else
        {
            Start(node, null);
        }
    }
}
