using System.Collections;
using Engine;
using Tovrin;

namespace Game;

public sealed partial class GameApp
{
    const int FramesBeforeReady = 4;
    const double SecondsBetweenReminders = 5;

    /// <summary>The number of the latest entry into a level. An entry that was stopped must not change the state of a later one.</summary>
    int latestEntry;

    /// <summary>The entry whose level is being loaded.</summary>
    int loadingEntry;

    CoroutineItem? corItem;

    /// <summary>Whether the player is entering a room.</summary>
    public static bool isSyncLoading { get; set; }

    /// <summary>Whether the player is waiting for servers. Responses are then handled immediately. Set by scripts.</summary>
    public static bool PlayerWaits { get; set; }

    public ILevelManager? LevelManager { get; private set; }

    /// <summary>Whether a level is being loaded. False again as soon as the player's unit can be added to the level.</summary>
    public bool IsLoadingLevel => loadingEntry == latestEntry && latestEntry > 0;

    public bool BInLevel => LevelManager is { LevelLoadCompleted: true };

    /// <summary>
    /// Called if the next level can't be loaded, but not if its entry is stopped. This isn't a parameter of <see cref="EnterLevel"/>,
    /// because scripts replace that method.
    /// </summary>
    internal Action? NextEntryFailed { private get; set; }

    /// <summary>Enters a level. An entry that is still running is stopped.</summary>
    /// <param name="completeCB">Called when the level is loaded, before messages are handled again.</param>
    public void EnterLevel(LevelTypeE levelType, Action? completeCB)
    {
        var failedCB = NextEntryFailed;
        NextEntryFailed = null;
        PlatformManager.Instance.MarkLevel(levelType.ToString());
        StopEntry();
        int entry = loadingEntry = latestEntry;
        var task = GCore.Instance!.CoroutinePool.StartCoroutine(() => EnterLevelSync(levelType, completeCB, failedCB, entry));

        // The first step has already run. It may have stopped this entry or entered another level.
        if (entry != latestEntry)
            task.Stop();
        else if (!task.BDied)
            corItem = task;
    }

    public void StopEnterLevel()
    {
        if (corItem == null)
            return;
        StopEntry();
        isSyncLoading = false;
    }

    public void ExitLevel()
    {
        StopEntry();
        isSyncLoading = false;
        PlatformManager.Instance.MarkLevelClosed();
        JAnimLoader.ClearTextureCache();
        if (LevelManager == null)
            return;
        LevelManager.DestroyLevel();
        LevelManager = null;
        JAnimLoader.ClearCache();
        LuaInstance.luaEnv.Collect();

        // Doesn't block, because the player is waiting for the next level.
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
    }

    /// <summary>Whether the player's unit is loaded.</summary>
    public bool CheckHostDataLoadOver() => UnitManager.PlayerIsComplete;

    void StopEntry()
    {
        latestEntry++;
        corItem?.Stop();
        corItem = null;
    }

    IEnumerator EnterLevelSync(LevelTypeE levelType, Action? completeCB, Action? failedCB, int entry)
    {
        Log.Info("~~~EnterLevelSync");
        using var pause = new MessagePause(GGameTcpConnect.Name);
        bool entered = false;
        try
        {
            var level = NewLevel(levelType);
            if (level == null)
            {
                Log.Error($"There is no level of the type {levelType}");
                yield break;
            }
            LevelManager = level;
            yield return level.LoadLevel();
            yield return level.LoadSceneComplete();
            completeCB?.Invoke();
            if (entry == latestEntry)
                loadingEntry = 0;
            FairyManager.SetQuality(FairyManager.mQuality);
            pause.Dispose();
            for (int frame = 0; frame < FramesBeforeReady; frame++)
                yield return null;
            double nextReminder = Clock.RealTime;
            while (!CheckHostDataLoadOver())
            {
                if (Clock.RealTime >= nextReminder)
                {
                    Log.Error("主角没有加载完成，等待加载完成后关闭loading，长时间没有加载出来，需要排查"); // "The player's unit still hasn't loaded"
                    nextReminder = Clock.RealTime + SecondsBetweenReminders;
                }
                yield return null;
            }
            while (level.IsGroundLoading)
                yield return null;
            entered = true;
            ReportReady();
        }
        finally
        {
            if (entry == latestEntry)
            {
                corItem = null;
                isSyncLoading &= entered; // after a success, the loading screen waits for the server
                bool failed = IsLoadingLevel;
                loadingEntry = 0;

                // The entry also ends when the program quits. This isn't a failure.
                if (failed && GCore.Instance is { Alive: true })
                    failedCB?.Invoke();
            }
        }
    }

    /// <summary>
    /// Tells the server that the player is ready. In two types of worlds, the server doesn't respond, so the loading screen ends at
    /// once.
    /// </summary>
    void ReportReady()
    {
        if (GameData.CurLevelData.CurPlayModel is WorldType.WorldNpcperk or WorldType.WorldCave)
        {
            isSyncLoading = false;
            GameEvents.LevelMsg_LoadSceneComplete.Raise();
            return;
        }
        GNetUtil.SendNetMessage(new Client_Ready_Ntf(), GGameTcpConnect.Name);
        Log.Info("Send Ready message to Server");
    }
}
