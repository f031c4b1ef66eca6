using Clientsave;
using Engine.Scripting;
using Engine;
using Tovrin;

namespace Game;

/// <summary>
/// The features of the game, which open one by one. Each is introduced once, when its turn has come; then the server keeps that
/// it is open.
/// </summary>
[ForScripts]
public sealed class SystemLockManager
{
    /// <summary>Who has this one can get a gift, which is told under the second number.</summary>
    const int Perks = 59;
    const int PerkNews = 20;

    /// <summary>Whether the player has achieved something. Scripts know.</summary>
    public Func<int, bool>? GetAchievement { get; set; }

    /// <summary>How many buildings of a kind the player has.</summary>
    public Func<string, int>? GetBuildingC { get; set; }

    static GameApp Game => GameApp.Instance;

    Dictionary<int, SystemLockModule> Modules => field ??=
        DBManager.Getinstance().GetResunlockcontrolList().Rows.ToDictionary(static row => row.ID, static row => new SystemLockModule(row));

    /// <summary>From now on there are scripts.</summary>
    public void Initial()
    {
        GetAchievement = Find<Func<int, bool>>("Model.AchivementModel", "GetAchieveStatusByAchieveID");
        GetBuildingC = Find<Func<string, int>>("Model.GenerateMenuModel", "GetBuildingCount");
        GameEvents.ServerSendSettingData.Add(RefreshData);
        GameEvents.System_unLock_All_Module.Add(UnLockAllModules);
        GameEvents.LevelMsg_LoadSceneComplete.Add(CheckLock);
        GameEvents.System_unLock_Module_Check.Add(CheckLock);
        GameEvents.TaskWnd_OnTaskRefreshed.AddListener(_ => CheckLock());
        foreach (var changes in new[]
        {
            ServerMessageID.ServerUpgradeBuildingRsp, ServerMessageID.ServerUpdateAchieve, ServerMessageID.ServerHomeMapUnlock,
            ServerMessageID.ServerHomeBuildRsp,
        })
            GNetManager.Instance.AddNetMsgReceiver((uint)changes, _ => CheckLock());
    }

    /// <summary>What no table locks is open.</summary>
    public bool GetUnLockState(int moduleID) => Modules.GetValueOrDefault(moduleID)?.unLock != false;

    /// <summary>Tells of the player's level from now on, or no longer.</summary>
    public void SetPlayerPropListenerSwitch(bool open, uint selfuserobjid)
    {
        if (open)
            Game.AddOnePropChangeEventWithData(ValueType.PropNewLevel, OnLevel, selfuserobjid);
        else
            Game.RemoveOnePropChangeEvent(ValueType.PropNewLevel, OnLevel, selfuserobjid);
    }

    /// <param name="callback">Called when it has been introduced, or at once if it was open before.</param>
    /// <returns>What introduces it when its turn comes.</returns>
    public EventNodeBase? UnlockModel(int moduleID, Action? callback)
    {
        if (!GetUnLockState(moduleID))
            return Open(Modules[moduleID], callback);
        callback?.Invoke();
        return null;
    }

    /// <summary>Its turn has come.</summary>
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

    /// <summary>A game without windows has no scripts that know it.</summary>
    static T? Find<T>(string module, string name) where T : Delegate
    {
        if (Game.FairyManager.uiMgr == null)
            return null;
        try
        {
            return (LuaInstance.luaEnv.Run($"return require '{module}'", module)[0] as LuaTable)?.Get<LuaFunction>(name)?.As<T>();
        }
        catch (LuaException e)
        {
            Log.Error($"No script answers \"{name}\", so no feature waits for it", e);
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
                Open(module, null);
        }
    }

    static EventNodeBase? Open(SystemLockModule module, Action? callback)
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

    void UnLockModule(int id)
    {
        if (id == Perks)
            GameEvents.NewPerkPanel_PerkCanGetBroadcast.Raise(PerkNews);
        Keep([id]);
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
        Keep(Modules.Keys);
    }

    static void Keep(IEnumerable<int> ids) =>
        Game.GameData.SettingData.Change<ModuleUnLock>(record => record.UnLockID.Add(ids.Except(record.UnLockID).ToList()));

    /// <summary>The server's record has come: what it doesn't name is locked.</summary>
    public void RefreshData()
    {
        var open = Game.GameData.SettingData.Get<ModuleUnLock>()?.UnLockID ?? [];
        foreach (var module in Modules.Values)
            module.unLock = false;
        foreach (int id in open)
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
