using Clientsave;
using Engine.Scripting;
using Engine;
using Tovrin;

namespace Game;

/// <summary>
/// The features of the game, which are unlocked one by one. Each is introduced once; then the server saves that it is unlocked.
/// </summary>
[ForScripts]
public sealed class SystemLockManager
{
    /// <summary>When this feature is unlocked, the player can collect a gift.</summary>
    const int Perks = 59;

    /// <summary>The id of the gift's message.</summary>
    const int PerkMessage = 20;

    /// <summary>Whether the player has an achievement. Scripts provide the function.</summary>
    public Func<int, bool>? GetAchievement { get; set; }

    /// <summary>How many buildings of a type the player has. Scripts provide the function.</summary>
    public Func<string, int>? GetBuildingC { get; set; }

    static GameApp Game => GameApp.Instance;

    Dictionary<int, SystemLockModule> Modules => field ??=
        DBManager.Getinstance().GetResunlockcontrolList().Rows.ToDictionary(static row => row.ID, static row => new SystemLockModule(row));

    /// <summary>Called when the scripts are loaded.</summary>
    public void Initial()
    {
        GetAchievement = FindFunction<Func<int, bool>>("Model.AchivementModel", "GetAchieveStatusByAchieveID");
        GetBuildingC = FindFunction<Func<string, int>>("Model.GenerateMenuModel", "GetBuildingCount");
        GameEvents.ServerSendSettingData.Add(RefreshData);
        GameEvents.System_unLock_All_Module.Add(UnLockAllModules);
        GameEvents.LevelMsg_LoadSceneComplete.Add(CheckLock);
        GameEvents.System_unLock_Module_Check.Add(CheckLock);
        GameEvents.TaskWnd_OnTaskRefreshed.AddListener(_ => CheckLock());
        foreach (var change in new[]
        {
            ServerMessageID.ServerUpgradeBuildingRsp, ServerMessageID.ServerUpdateAchieve, ServerMessageID.ServerHomeMapUnlock,
            ServerMessageID.ServerHomeBuildRsp,
        })
            GNetManager.Instance.AddNetMsgReceiver((uint)change, _ => CheckLock());
    }

    /// <summary>Features that aren't in the table are always unlocked.</summary>
    public bool GetUnLockState(int moduleID) => Modules.GetValueOrDefault(moduleID)?.unLock != false;

    /// <summary>Starts or stops checking for new features whenever the player levels up.</summary>
    public void SetPlayerPropListenerSwitch(bool open, uint selfuserobjid)
    {
        if (open)
            Game.AddOnePropChangeEventWithData(ValueType.PropNewLevel, OnLevel, selfuserobjid);
        else
            Game.RemoveOnePropChangeEvent(ValueType.PropNewLevel, OnLevel, selfuserobjid);
    }

    /// <param name="callback">Called when the feature has been introduced, or at once if it was unlocked before.</param>
    /// <returns>The queued introduction; null if the feature was unlocked before.</returns>
    public EventNodeBase? UnlockModel(int moduleID, Action? callback)
    {
        if (!GetUnLockState(moduleID))
            return Unlock(Modules[moduleID], callback);
        callback?.Invoke();
        return null;
    }

    /// <summary>Introduces a feature. Called when its event starts.</summary>
    public void UnLockModuleGuideStart(int id)
    {
        GameEvents.System_unLock_Module_Step_UnLock_First.Raise(id);
        if (Modules.GetValueOrDefault(id)?.IsShown != true)
        {
            UnLockModule(id);
            return;
        }
        GameEvents.System_unLock_Module_Step_Guide_End.Add(UnLockModuleGuideEnd);
        GameEvents.System_unLock_Module_Step_Guide.Raise(id);
    }

    /// <summary>Finds a function in a Lua module. Without windows, there are no such modules.</summary>
    static T? FindFunction<T>(string module, string name) where T : Delegate
    {
        if (Game.FairyManager.uiMgr == null)
            return null;
        try
        {
            return (LuaInstance.luaEnv.Run($"return require '{module}'", module)[0] as LuaTable)?.Get<LuaFunction>(name)?.As<T>();
        }
        catch (LuaException e)
        {
            Log.Error($"No script provides \"{name}\", so no feature requires it", e);
            return null;
        }
    }

    void OnLevel(GEvent e) => CheckLock();

    void CheckLock()
    {
        if (Game.LevelManager == null || Game.UnitManager.Self == null)
            return;
        foreach (var module in Modules.Values)
        {
            if (!module.unLock && module.CheckUnLock(this))
                Unlock(module, callback: null);
        }
    }

    /// <summary>Unlocks a feature and queues its introduction.</summary>
    static EventNodeBase? Unlock(SystemLockModule module, Action? callback)
    {
        var introduction = Game.EventManager.DispatchQueueEvent(EventQueueName.EventNodeUnlockModule, module.id, callback);
        module.unLock = true;
        GameEvents.System_unLock_Module_Step_UnLock_UI.Raise(module.id);
        return introduction;
    }

    void UnLockModuleGuideEnd(int id)
    {
        GameEvents.System_unLock_Module_Step_Guide_End.Remove(UnLockModuleGuideEnd);
        UnLockModule(id);
    }

    /// <summary>Saves that a feature is unlocked. Called when it needs no further introduction.</summary>
    void UnLockModule(int id)
    {
        if (id == Perks)
            GameEvents.NewPerkPanel_PerkCanGetBroadcast.Raise(PerkMessage);
        Save([id]);
        GameEvents.System_unLock_Module_Step_End.Raise(id);
        Qlog(id);
    }

    void UnLockAllModules()
    {
        foreach (var module in Modules.Values)
        {
            module.unLock = true;
            GameEvents.System_unLock_Module_Step_UnLock_UI.Raise(module.id);
            Qlog(module.id);
        }
        Save(Modules.Keys);
    }

    static void Save(IEnumerable<int> ids) =>
        Game.GameData.SettingData.Change<ModuleUnLock>(record => record.UnLockID.Add(ids.Except(record.UnLockID).ToList()));

    /// <summary>Called when the server has sent which features are unlocked. All others are locked.</summary>
    public void RefreshData()
    {
        var unlocked = Game.GameData.SettingData.Get<ModuleUnLock>()?.UnLockID ?? [];
        foreach (var module in Modules.Values)
            module.unLock = false;
        foreach (int id in unlocked)
        {
            if (!Modules.TryGetValue(id, out var module))
                continue;
            module.unLock = true;
            GameEvents.System_unLock_Module_Step_UnLock_UI.Raise(id);
        }
    }

    void Qlog(int id) => GNetUtil.SendNetMessage(
        new Client_Qlog_Unlockfun_Req { Funid = id, Funtype = Modules.GetValueOrDefault(id)?.unLockType ?? 0 }, GGameTcpConnect.Name);
}
