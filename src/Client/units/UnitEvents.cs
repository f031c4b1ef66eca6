using Tovrin;

namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent<uint> UnitBaseCreated = new(GameMessage.UnitBaseCreated);
    public static readonly GameEvent<uint> OnUnitBaseDestroy = new(GameMessage.OnUnitBaseDestroy);
    public static readonly GameEvent<string> OnUpdateTravelShopAnim = new(GameMessage.OnUpdateTravelShopAnim);
    public static readonly GameEvent<uint> OnJAnimAssetsLoadComplete = new(GameMessage.OnJAnimAssetsLoadComplete);
    public static readonly GameEvent<BuffUIData> UIBuffAdd = new(GameMessage.UIBuffAdd);
    public static readonly GameEvent<BuffUIData> UIBuffUpdate = new(GameMessage.UIBuffUpdate);
    public static readonly GameEvent<BuffUIData> UIBuffRemove = new(GameMessage.UIBuffRemove);
    public static readonly GameEvent<BuffUIData> UIBuffPlayerAdd = new(GameMessage.UIBuffPlayerAdd);
    public static readonly GameEvent<BuffUIData> UIBuffPlayerUpdate = new(GameMessage.UIBuffPlayerUpdate);
    public static readonly GameEvent<BuffUIData> UIBuffPlayerRemove = new(GameMessage.UIBuffPlayerRemove);
    public static readonly GameEvent LuaBuffPlayerAdd = new(GameMessage.LuaBuffPlayerAdd);
    public static readonly GameEvent LuaBuffPlayerUpdate = new(GameMessage.LuaBuffPlayerUpdate);
    public static readonly GameEvent LuaBuffPlayerRemove = new(GameMessage.LuaBuffPlayerRemove);
    public static readonly GameEvent Create_PlayerSelf_Unit = new(GameMessage.Create_PlayerSelf_Unit);
    public static readonly GameEvent HeroPropChanged = new(GameMessage.HeroPropChanged);
    public static readonly GameEvent HeroRunBreakPathFinding = new(GameMessage.HeroRunBreakPathFinding);
    public static readonly GameEvent Death_OnEnterReborn = new(GameMessage.Death_OnEnterReborn);
    public static readonly GameEvent Death_OnExitReborn = new(GameMessage.Death_OnExitReborn);
    public static readonly GameEvent LevelMsg_SkillChanged = new(GameMessage.LevelMsg_SkillChanged);
    public static readonly GameEvent<ClientLua_LockUnitMsg> MainWnd_onSetLockInfo = new(GameMessage.MainWnd_onSetLockInfo);
    public static readonly GameEvent<uint> LevelMsg_OnOpenContainer = new(GameMessage.LevelMsg_OnOpenContainer);
    public static readonly GameEvent<uint?> LevelMsg_OnCloseContainer = new(GameMessage.LevelMsg_OnCloseContainer);
    public static readonly GameEvent<uint> OnJoinRoomCompleteNotify = new(GameMessage.OnJoinRoomCompleteNotify);
}
