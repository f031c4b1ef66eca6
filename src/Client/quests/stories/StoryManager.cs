using Clientsave;
using Engine;
using Tovrin;

namespace Game;

/// <summary>
/// Tells stories on the living world, one at a time: people walk and speak, the camera looks around. Each is a graph of rows of
/// which every one begins others. At its end the world is again as it would be without it.
/// </summary>
[ForScripts]
public partial class StoryManager : ILogout
{
    const int Ended = 0;
    const int Began = 1;

    const float SecondsUntilWindowCloses = 1;

    /// <summary>After these things stay as the story has left them.</summary>
    static readonly int[] lasting = [1401, 4901, 5201];

    readonly Dictionary<int, StoryNodeBase> nodes = [];

    /// <summary>In the order in which they take their turns.</summary>
    readonly List<int> order = [];

    /// <summary>The rows that lead to the one that is being made.</summary>
    readonly HashSet<int> chain = [];

    Queue<string> paramLeft = [];
    Action? storyCallBack;
    int storyPlayingID;

    /// <summary>By a lost line; it is told again.</summary>
    int brokenOff;

    public StoryManager() => storyCombo = new StoryCombo(this);

    /// <summary>For scripts.</summary>
    public static StoryManager Instance => GameApp.Instance.StoryManager;

    public StoryCombo storyCombo { get; }

    /// <summary>Those that he has seen and that everybody sees only once, as the server keeps them.</summary>
    public StoryPlayed storyPlayed => Game.GameData.SettingData.Get<StoryPlayed>() ?? new StoryPlayed();

    /// <summary>A story that plays hides windows, so nothing else shows any.</summary>
    public bool UIHideInStory { get; set; }

    static GameApp Game => GameApp.Instance;

    static UIManager? UiMgr => Game.FairyManager.uiMgr;

    static bool IsPaused => UiMgr?.IsWndShowing(UIWNDNAME.LoadingWnd) == true
        || UiMgr?.IsWndShowing(UIWNDNAME.NPCDungeonLoadingWnd) == true || !Game.ConnectManager.IsGameServerConnected;

    public void Initial()
    {
        GameEvents.Story_Msg_Skip_Story_Req.Add(SkipStory);
        GameEvents.GameServerReconnectSuccessMsg.Add(BreakOff);
        GameEvents.LevelMsg_LoadSceneComplete.Add(PlayAgain);

        // The server that the player leaves hears of the end, too.
        GameEvents.LevelMsg_ServerChangeWorldNewUrl.Add(StopAndClearStory);
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerChangeWorld, e =>
        {
            if (((Server_Change_World)e.Data!).ErrCode == 0)
                StopAndClearStory();
        });
    }

    public bool GetStorying() => storyPlayingID != 0;

    /// <summary>Tells a story as soon as nothing else claims the player's attention.</summary>
    /// <returns>The story in the queue; null if it was refused.</returns>
    public virtual EventNodeBase? PushStoryEvent(int id, Action? callback = null) =>
        Game.EventManager.DispatchQueueEvent(EventQueueName.EventNodeStartStory, id, callback);

    public bool StartStory(int storyId, Action? callback = null) => StartStory(storyId, null, callback);

    /// <param name="param">What its rows leave open.</param>
    /// <param name="callback">Called when it has ended.</param>
    /// <returns>False when another one plays, or there is none like that.</returns>
    public bool StartStory(int storyId, string[]? param, Action? callback = null)
    {
        if (storyPlayingID != 0)
            return false;
        paramLeft = new Queue<string>(param ?? []);
        if (LoadStory(storyId) is not { } first)
            return false;
        if (UiMgr?.IsWndShowing(UIWNDNAME.StoryWnd) == false)
            UiMgr.OpenWindow(UIWNDNAME.StoryWnd, withAnim: true);
        XTimerManager.Instance.Clear(this);
        UIHideInStory |= nodes.Values.Any(static node => node is StoryNodeUI);

        // Whoever the camera comes to moves as if the player stood there.
        JAnimRender.enableRangeUpdate &= !nodes.Values.Any(static node => node is StoryNodeCameraMove or StoryNodeCameraFollow);
        (storyPlayingID, storyCallBack) = (storyId, callback);
        first.PendingAction();
        SendStoryServerMsg(storyId, Began);
        GameEvents.Story_Msg_Start_Rsp.Raise(storyId);
        return true;
    }

    /// <summary>Each player sees it once.</summary>
    public void StartStoryOnce(int storyId, Action? callback)
    {
        if (storyPlayed.Storyid.Contains(storyId))
            return;
        Game.GameData.SettingData.Change<StoryPlayed>(record => record.Storyid.Add(storyId));
        StartStory(storyId, callback);
    }

    public void StartComboStory(int comboId, Action? callback) => storyCombo.StartStoryCombo(comboId, callback);

    public void EndComboStory(int comboId) => storyCombo.EndStoryCombo(comboId);

    /// <summary>Makes a row and all that follow it.</summary>
    /// <returns>None when there is no such row.</returns>
    public StoryNodeBase? LoadStory(int row)
    {
        if (!chain.Add(row))
        {
            Log.Error($"Row {row} of a story leads back to itself; it ends there");
            return null;
        }
        var node = StoryNodeBase.StoryNodeFactory(row, this);
        chain.Remove(row);
        if (node == null)
            return null;

        // Two ways may lead to a row; the later one counts.
        order.Remove(row);
        order.Add(row);
        nodes[row] = node;
        return node;
    }

    /// <summary>Its time has come.</summary>
    public void NextStory(int row) => nodes.GetValueOrDefault(row)?.PendingAction();

    /// <summary>What the next open place of the story is filled with.</summary>
    public string? GetNextParam() => paramLeft.TryDequeue(out string? next) ? next : null;

    /// <summary>For scripts: a row of the story that plays.</summary>
    public StoryNodeBase? GetStoryByID(int row) => nodes.GetValueOrDefault(row);

    public StoryStateE GetStoryState(int row) =>
        storyPlayingID != 0 && GetStoryByID(row) is { } node ? node.GetState() : StoryStateE.Disnable;

    public void Update()
    {
        if (storyPlayingID == 0)
            return;
        if (Game.LevelManager == null)
        {
            StopAndClearStory();
            return;
        }
        if (IsPaused)
            return;
        storyCombo.Update();
        if (storyPlayingID == 0)
            return;
        bool over = true;
        for (int i = 0; i < order.Count; i++)
        {
            var node = nodes[order[i]];
            Update(node);
            if (node is StoryForceStop && node.GetState() == StoryStateE.Start)
            {
                over = true;
                break;
            }
            over &= node.GetState() == StoryStateE.Disnable;
        }
        if (over)
            EndStory(cleanUp: !lasting.Contains(storyPlayingID));
    }

    public void OnLogoutClean()
    {
        brokenOff = 0;
        StopAndClearStory();
    }

    /// <summary>The player is in no world, or on his way to another.</summary>
    void StopAndClearStory()
    {
        UIHideInStory = false;
        if (storyCombo.InStoryCombo)
            storyCombo.EndStoryComboForce();
        else
            SkipStory();
    }

    void SkipStory()
    {
        if (storyPlayingID != 0)
            EndStory(cleanUp: true);
    }

    /// <summary>Who has lost the line in the middle sees it from its beginning.</summary>
    /// <remarks>He comes into the room anew, and nothing waits for its turn until he stands there.</remarks>
    void BreakOff()
    {
        brokenOff = storyPlayingID;
        SkipStory();
    }

    void PlayAgain()
    {
        int story = brokenOff;
        brokenOff = 0;
        if (story != 0)
            PushStoryEvent(story);
        storyCombo.PlayAgain();
    }

    /// <summary>A node that fails is over, and those after it go on.</summary>
    static void Update(StoryNodeBase node)
    {
        try
        {
            node.Update();
        }
        catch (Exception e)
        {
            Log.Error($"Row {node.storyID} of a story is left out", e);
            node.GiveUp();
        }
    }

    void EndStory(bool cleanUp)
    {
        var (story, callback) = (storyPlayingID, storyCallBack);
        if (cleanUp)
            order.ForEach(row => CleanUp(nodes[row]));
        nodes.Clear();
        order.Clear();
        paramLeft.Clear();
        (UIHideInStory, storyPlayingID, storyCallBack) = (false, 0, null);
        if (UiMgr?.IsWndShowing(UIWNDNAME.StoryWnd) == true)
            XTimerManager.Instance.AddTimer(this, CloseStoryUIWndLater, SecondsUntilWindowCloses);
        MessageAllPop();
        SendStoryServerMsg(story, Ended);
        JAnimRender.enableRangeUpdate = true;
        GameEvents.Story_Msg_End_Rsp.Raise(story);
        callback?.Invoke();
    }

    static void CleanUp(StoryNodeBase node)
    {
        try
        {
            node.Destory();
        }
        catch (Exception e)
        {
            Log.Error($"What row {node.storyID} of a story has changed may stay so", e);
        }
    }

    static void CloseStoryUIWndLater() => UiMgr?.CloseWindow(UIWNDNAME.StoryWnd, dispose: true, withAnim: true);

    /// <summary>Of some stories the server wants to know.</summary>
    static void SendStoryServerMsg(int storyId, int op)
    {
        if (Game.ConnectManager.IsGameServerConnected && DBManager.Getinstance().GetResStoryEvent(storyId) != null)
            GNetUtil.SendNetMessage(new Client_Story_Req { StoryId = storyId, StoryOp = op }, GGameTcpConnect.Name);
    }
}
