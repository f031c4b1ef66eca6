using Clientsave;
using Engine;
using Tovrin;

namespace Game;

/// <summary>
/// Plays stories in the world, one at a time: NPCs walk and speak, and the camera moves. A story is a graph of table rows. At its end,
/// all changes to the world are reverted.
/// </summary>
[ForScripts]
public partial class StoryManager : ILogout
{
    const int Ended = 0;
    const int Started = 1;

    const float SecondsUntilWindowCloses = 1;

    /// <summary>Stories whose changes aren't reverted.</summary>
    static readonly int[] storiesWithoutCleanUp = [1401, 4901, 5201];

    Action? storyCallBack;
    int storyPlayingID;

    /// <summary>The story that was interrupted by a lost connection. It is played again.</summary>
    int interruptedStory;

    public StoryManager() => (storyData, storyCombo) = (new StoryDataBase(this), new StoryCombo(this));

    public static StoryManager Instance => GameApp.Instance.StoryManager;

    public StoryDataBase storyData { get; }

    public StoryCombo storyCombo { get; }

    /// <summary>The stories that are shown only once and that the player has seen. The server saves them.</summary>
    public StoryPlayed storyPlayed => Game.GameData.SettingData.Get<StoryPlayed>() ?? new StoryPlayed();

    /// <summary>Whether the current story hides windows.</summary>
    public bool UIHideInStory { get; set; }

    static GameApp Game => GameApp.Instance;

    static UIManager? UiMgr => Game.FairyManager.uiMgr;

    static bool IsPaused => UiMgr?.IsWndShowing(UIWNDNAME.LoadingWnd) == true
        || UiMgr?.IsWndShowing(UIWNDNAME.NPCDungeonLoadingWnd) == true || !Game.ConnectManager.IsGameServerConnected;

    public void Initial()
    {
        GameEvents.Story_Msg_Skip_Story_Req.Add(SkipStory);
        GameEvents.GameServerReconnectSuccessMsg.Add(InterruptStory);
        GameEvents.LevelMsg_LoadSceneComplete.Add(ReplayInterruptedStory);

        // The story must end before the connection changes, because the old server has to be notified.
        GameEvents.LevelMsg_ServerChangeWorldNewUrl.Add(StopAndClearStory);
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerChangeWorld, e =>
        {
            if (((Server_Change_World)e.Data!).ErrCode == 0)
                StopAndClearStory();
        });
    }

    public bool GetStorying() => storyPlayingID != 0;

    /// <summary>Queues a story.</summary>
    /// <returns>The story in the queue; null if it was rejected.</returns>
    public virtual EventNodeBase? PushStoryEvent(int id, Action? callback = null) =>
        Game.EventManager.DispatchQueueEvent(EventQueueName.EventNodeStartStory, id, callback);

    public bool StartStory(int storyId, Action? callback = null) => StartStory(storyId, param: null, callback);

    /// <param name="param">Values for the placeholders in its rows.</param>
    /// <param name="callback">Called when the story has ended.</param>
    /// <returns>False if another story is playing, or there is no such story.</returns>
    public bool StartStory(int storyId, string[]? param, Action? callback = null)
    {
        if (storyPlayingID != 0)
            return false;
        storyData.SaveParamList(param);
        if (LoadStory(storyId) is not { } first)
            return false;
        if (UiMgr?.IsWndShowing(UIWNDNAME.StoryWnd) == false)
            UiMgr.OpenWindow(UIWNDNAME.StoryWnd, withAnim: true);
        XTimerManager.Instance.Clear(this);
        UIHideInStory |= storyData.Any(static node => node is StoryNodeUI);

        // Units that the camera visits must be animated, although they are far from the player.
        JAnimRender.enableRangeUpdate &= !storyData.Any(static node => node is StoryNodeCameraMove or StoryNodeCameraFollow);
        (storyPlayingID, storyCallBack) = (storyId, callback);
        first.PendingAction();
        SendStoryServerMsg(storyId, Started);
        GameEvents.Story_Msg_Start_Rsp.Raise(storyId);
        return true;
    }

    /// <summary>Plays a story that each player sees only once.</summary>
    public void StartStoryOnce(int storyId, Action? callback)
    {
        if (storyPlayed.Storyid.Contains(storyId))
            return;
        Game.GameData.SettingData.Change<StoryPlayed>(record => record.Storyid.Add(storyId));
        StartStory(storyId, callback);
    }

    public void StartComboStory(int comboId, Action? callback) => storyCombo.StartStoryCombo(comboId, callback);

    public void EndComboStory(int comboId) => storyCombo.EndStoryCombo(comboId);

    /// <inheritdoc cref="StoryDataBase.AddStory"/>
    public StoryNodeBase? LoadStory(int row) => storyData.AddStory(row);

    /// <summary>Starts a row.</summary>
    public void NextStory(int row) => storyData.GetStoryByID(row)?.PendingAction();

    /// <inheritdoc cref="StoryDataBase.GetNextParam"/>
    public string? GetNextParam() => storyData.GetNextParam();

    /// <returns><see cref="StoryStateE.Disnable"/> also if the row isn't part of the current story.</returns>
    public StoryStateE GetStoryState(int row) =>
        storyPlayingID != 0 && storyData.GetStoryByID(row) is { } node ? node.GetState() : StoryStateE.Disnable;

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
        bool hasEnded = true;
        for (int i = 0; i < storyData.Count; i++)
        {
            var node = storyData[i];
            Update(node);
            if (node is StoryForceStop && node.GetState() == StoryStateE.Start)
            {
                hasEnded = true;
                break;
            }
            hasEnded &= node.GetState() == StoryStateE.Disnable;
        }
        if (hasEnded)
            EndStory(cleanUp: !storiesWithoutCleanUp.Contains(storyPlayingID));
    }

    public void OnLogoutClean()
    {
        interruptedStory = 0;
        StopAndClearStory();
    }

    /// <summary>Called when the player leaves the world.</summary>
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

    /// <summary>Interrupts the story after a reconnect. It starts over later.</summary>
    /// <remarks>The player enters the room again, which clears the queue. So the story is only queued afterwards.</remarks>
    void InterruptStory()
    {
        interruptedStory = storyPlayingID;
        SkipStory();
    }

    void ReplayInterruptedStory()
    {
        int story = interruptedStory;
        interruptedStory = 0;
        if (story != 0)
            PushStoryEvent(story);
        storyCombo.OnRoomEntered();
    }

    /// <summary>A row that fails is skipped.</summary>
    static void Update(StoryNodeBase node)
    {
        try
        {
            node.Update();
        }
        catch (Exception e)
        {
            Log.Error($"Row {node.storyID} of a story failed and was skipped", e);
            node.GiveUp();
        }
    }

    void EndStory(bool cleanUp)
    {
        var (story, callback) = (storyPlayingID, storyCallBack);
        if (cleanUp)
        {
            foreach (var node in storyData)
                CleanUp(node);
        }
        storyData.ClearStory();
        storyData.SaveParamList(null);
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
            Log.Error($"Row {node.storyID} of a story couldn't revert its changes", e);
        }
    }

    static void CloseStoryUIWndLater() => UiMgr?.CloseWindow(UIWNDNAME.StoryWnd, dispose: true, withAnim: true);

    /// <summary>The server is only notified about some stories.</summary>
    static void SendStoryServerMsg(int storyId, int op)
    {
        if (Game.ConnectManager.IsGameServerConnected && DBManager.Getinstance().GetResStoryEvent(storyId) != null)
            GNetUtil.SendNetMessage(new Client_Story_Req { StoryId = storyId, StoryOp = op }, GGameTcpConnect.Name);
    }
}
