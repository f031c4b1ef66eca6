using System.Globalization;
using PallixResource;

namespace Game;

/// <summary>A feature, and the conditions for unlocking it.</summary>
public sealed class SystemLockModule
{
    readonly Resunlockcontrol row;
    readonly List<int> taskAccept = [];
    readonly List<int> taskSubmit = [];

    /// <summary>The types of worlds that can unlock the feature; empty for all. If the type doesn't exist, only scripts can.</summary>
    readonly List<int> worldType = [];

    /// <summary>The building that the player must have first.</summary>
    readonly string? frontBuild;

    public SystemLockModule(Resunlockcontrol row)
    {
        this.row = row;
        foreach (string piece in row.WorldType.Split(','))
        {
            if (int.TryParse(piece, CultureInfo.InvariantCulture, out int world))
                worldType.Add(world);
        }
        frontBuild = DBManager.Getinstance().GetReshomestructure_global(row.Build)?.Structure;
        foreach (string entry in row.Taskunlock.Split(';'))
        {
            if (entry.Split(',') is [_, var id, var finished, ..] && int.TryParse(id, CultureInfo.InvariantCulture, out int task) && task != 0)
                (int.TryParse(finished, CultureInfo.InvariantCulture, out int flag) && flag != 0 ? taskSubmit : taskAccept).Add(task);
        }
    }

    public int id => row.ID;

    /// <summary>The type of the feature, for the statistics.</summary>
    public int unLockType => row.TypeId;

    public bool unLock { get; set; }

    /// <summary>Whether scripts introduce the feature to the player.</summary>
    public bool IsShown => row.Forceguide > 0 || row.Window == 1;

    static GameApp Game => GameApp.Instance;

    static HomeWorldMap? Home => Game.LevelManager?.WorldMap as HomeWorldMap;

    /// <summary>Whether all conditions hold.</summary>
    public bool CheckUnLock(SystemLockManager features) => (row.Lvunlock == 0 || Game.UnitManager.Self?.Level >= row.Lvunlock)
        && (worldType.Count == 0 || worldType.Contains((int)Game.GameData.CurLevelData.CurPlayModel))
        && (row.Homeunlock == 0 || Home?.HomeLevel >= row.Homeunlock && Game.FairyManager.uiMgr?.IsWndShowing(UIWNDNAME.HomeRewardWnd) != true)
        && (row.Homeareaopen <= 0 || Home?.CheckIsUnlock(row.Homeareaopen) == true)
        && (frontBuild == null || features.GetBuildingC?.Invoke(frontBuild) != 0)
        && (row.Frontid == 0 || features.GetUnLockState(row.Frontid))
        && (row.Achievement == 0 || features.GetAchievement?.Invoke(row.Achievement) != false)
        && taskAccept.TrueForAll(Game.TaskManager.ActiveDict.ContainsKey)
        && taskSubmit.TrueForAll(Game.TaskManager.CompleteDict.ContainsKey);
}
