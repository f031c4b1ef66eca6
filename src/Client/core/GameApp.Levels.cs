/*
 * Enters and leaves levels. EnterLevel starts EnterLevelSync as a coroutine, which creates and
 * loads the level, waits for the player's unit and then lets TellReady report it. Each entry
 * carries a number, and both a newer entry and ExitLevel raise latestEntry; a running coroutine
 * compares the two after its waits and gives up if they differ. Only the latest entry may change
 * corItem and isSyncLoading when it ends.
 */
using System.Collections;
using Engine;
using Tovrin;

namespace Game;

public sealed partial class GameApp
{
    const int FramesBeforeReady = 4;
    const double SecondsBetweenReminders = 5;

    /// <summary>The latest entry into a level; earlier ones that still run end without a word.</summary>
    int latestEntry;

    /// <summary>
    /// The task of the latest entry while it runs, kept so that StopEnterLevel can stop it.
    /// </summary>
    CoroutineItem? corItem;

    /// <summary>A room is being entered.</summary>
    public static bool isSyncLoading { get; set; }

    public ILevelManager? LevelManager { get; private set; }

    public bool BInLevel => LevelManager is { LevelLoadCompleted: true };

    /// <param name="completeCB">Called when the level is loaded, before messages are handled again.</param>
    public void EnterLevel(LevelTypeE levelType, Action? completeCB)
    {
        Parts.PlatformManager.MarkLevel(levelType.ToString());
        int entry = ++latestEntry;
        var task = GCore.Instance!.CoroutinePool.StartCoroutine(() => EnterLevelSync(levelType, completeCB, entry));
        // The first step has already run inside StartCoroutine. It may have finished the task, or
        // its callbacks may have begun another entry or left the level; a dead or outdated task
        // must not be stored then.
        if (entry == latestEntry)
            corItem = task.BDied ? null : task;
    }

    /// <summary>Ends an entry that is under way.</summary>
    public void StopEnterLevel()
    {
        corItem?.Stop();
        corItem = null;
    }

    public void ExitLevel()
    {
        // Outdates a running entry, which isn't stopped here but ends by itself at its next
        // comparison.
        latestEntry++;
        corItem = null;
        Parts.PlatformManager.MarkLevelClosed();
        Parts.JAnimLoader.ClearTextureCache();
        if (LevelManager == null)
            return;
        LevelManager.DestroyLevel();
        // The reference is dropped before the clean-up below, since the collector can't free a
        // level that is still reachable.
        LevelManager = null;
        Parts.JAnimLoader.ClearCache();
        Parts.CollectScriptGarbage();
        Parts.UnloadUnusedAssets();
        GC.Collect();
    }

    public bool CheckHostDataLoadOver() => UnitManager is { PlayerIsComplete: true };

    IEnumerator EnterLevelSync(LevelTypeE levelType, Action? completeCB, int entry)
    {
        Log.Info("~~~EnterLevelSync");
        using var pause = new MessagePause(GGameTcpConnect.Name);
        bool entered = false;
        try
        {
            var level = Parts.CreateLevel(levelType);
            if (level == null)
            {
                Log.Error($"There is no level of the kind {levelType}");
                yield break;
            }
            LevelManager = level;
            yield return level.LoadLevel();
            yield return level.LoadSceneComplete();
            // Another entry or an exit may have come during loading, so this one must not call
            // completeCB for a level that is no longer wanted.
            if (entry != latestEntry)
                yield break;
            completeCB?.Invoke();
            Parts.FairyUtils.SetQuality(Parts.FairyUtils.mQuality);
            // Ends the pause before the waiting below. The using declaration disposes it again at
            // the end, and covers the early exits and exceptions.
            pause.Dispose();
            for (int frame = 0; frame < FramesBeforeReady; frame++)
                yield return null;
            double reminder = Clock.RealTime;
            // There is no time limit: only the complete player or a newer number ends the wait.
            // The first reminder is logged at once, so a wait starting at second 100 logs at 100
            // and again from 105 on.
            while (entry == latestEntry && !CheckHostDataLoadOver())
            {
                if (Clock.RealTime >= reminder)
                {
                    Log.Error("主角没有加载完成，等待加载完成后关闭loading，长时间没有加载出来，需要排查");
                    reminder = Clock.RealTime + SecondsBetweenReminders;
                }
                yield return null;
            }
            entered = entry == latestEntry;
            if (entered)
                TellReady();
        }
        finally
        {
            // An outdated entry leaves both values to its successor. For the latest one, failure
            // clears isSyncLoading, while success leaves it as it is.
            if (entry == latestEntry)
            {
                corItem = null;
                isSyncLoading &= entered;
            }
        }
    }

    /// <summary>In two kinds of world the server has nothing to say to it.</summary>
    void TellReady()
    {
        if (GameData.CurLevelData.CurPlayModel is WorldType.WorldNpcperk or WorldType.WorldCave)
        {
            // Cleared before the event, so that listeners already see the entry as finished.
            isSyncLoading = false;
            DispatchEvent(GameMessage.LevelMsg_LoadSceneComplete);
            return;
        }
        GNetUtil.SendNetMessage(new Client_Ready_Ntf(), GGameTcpConnect.Name);
        Log.Info("Send Ready message to Server");
    }
}
