using System.Collections;
using Engine;
using Tovrin;

namespace Game;

public sealed partial class GameApp
{
    const int FramesBeforeReady = 4;
    const double SecondsBetweenReminders = 5;

    /// <summary>Counts the entries, so that one that was ended leaves alone what belongs to the next.</summary>
    int latestEntry;

    /// <summary>The entry whose level is on its way.</summary>
    int loadingEntry;

    CoroutineItem? corItem;

    /// <summary>A room is being entered.</summary>
    public static bool isSyncLoading { get; set; }

    /// <summary>Set by scripts while the player waits for servers: a quick game hears each answer at once.</summary>
    public static bool PlayerWaits { get; set; }

    public ILevelManager? LevelManager { get; private set; }

    /// <summary>From the beginning of an entry until the player can be put into its level.</summary>
    public bool IsLoadingLevel => loadingEntry == latestEntry && latestEntry > 0;

    public bool BInLevel => LevelManager is { LevelLoadCompleted: true };

    /// <summary>
    /// Called when the level that is entered next can't be loaded; not when its entry is ended from outside. No parameter of
    /// <see cref="EnterLevel"/>, as scripts replace that.
    /// </summary>
    internal Action? NextEntryFailed { private get; set; }

    /// <summary>An entry that is still under way ends.</summary>
    /// <param name="completeCB">Called when the level is loaded, before messages are handled again.</param>
    public void EnterLevel(LevelTypeE levelType, Action? completeCB)
    {
        var failedCB = NextEntryFailed;
        NextEntryFailed = null;
        PlatformManager.Instance.MarkLevel(levelType.ToString());
        EndEntry();
        int entry = loadingEntry = latestEntry;
        var task = GCore.Instance!.CoroutinePool.StartCoroutine(() => EnterLevelSync(levelType, completeCB, failedCB, entry));

        // Its first step has run already, and may have ended it or led to another level.
        if (entry != latestEntry)
            task.Stop();
        else if (!task.BDied)
            corItem = task;
    }

    public void StopEnterLevel()
    {
        if (corItem == null)
            return;
        EndEntry();
        isSyncLoading = false;
    }

    public void ExitLevel()
    {
        EndEntry();
        isSyncLoading = false;
        PlatformManager.Instance.MarkLevelClosed();
        JAnimLoader.ClearTextureCache();
        if (LevelManager == null)
            return;
        LevelManager.DestroyLevel();
        LevelManager = null;
        JAnimLoader.ClearCache();
        LuaInstance.luaEnv.Collect();

        // Beside the loading of the next level, for which somebody waits.
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
    }

    /// <summary>The player's unit can be seen.</summary>
    public bool CheckHostDataLoadOver() => UnitManager.PlayerIsComplete;

    void EndEntry()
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
                Log.Error($"There is no level of the kind {levelType}");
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
            double reminder = Clock.RealTime;
            while (!CheckHostDataLoadOver())
            {
                if (Clock.RealTime >= reminder)
                {
                    Log.Error("主角没有加载完成，等待加载完成后关闭loading，长时间没有加载出来，需要排查");
                    reminder = Clock.RealTime + SecondsBetweenReminders;
                }
                yield return null;
            }
            while (level.IsGroundLoading)
                yield return null;
            entered = true;
            TellReady();
        }
        finally
        {
            if (entry == latestEntry)
            {
                corItem = null;
                isSyncLoading &= entered;
                bool failed = IsLoadingLevel;
                loadingEntry = 0;

                // When the program ends nobody goes anywhere.
                if (failed && GCore.Instance is { Alive: true })
                    failedCB?.Invoke();
            }
        }
    }

    /// <summary>In two kinds of world the server has nothing to say to it.</summary>
    void TellReady()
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
