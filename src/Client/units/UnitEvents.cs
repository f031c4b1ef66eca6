using Tovrin;

namespace Game;

public static partial class GameEvents
{
    /// <summary>Carries the id of the unit.</summary>
    public static readonly GameEvent<uint> UnitBaseCreated = new(GameMessage.UnitBaseCreated);
    /// <summary>A unit of the server is about to disappear, from the world or only from view. Carries its id.</summary>
    public static readonly GameEvent<uint> OnUnitBaseDestroy = new(GameMessage.OnUnitBaseDestroy);
    /// <summary>The figure of a travelling merchant has loaded. Carries its prefab.</summary>
    public static readonly GameEvent<string> OnUpdateTravelShopAnim = new(GameMessage.OnUpdateTravelShopAnim);
    /// <summary>The figure of a unit has loaded. Carries the id of the unit.</summary>
    public static readonly GameEvent<uint> OnJAnimAssetsLoadComplete = new(GameMessage.OnJAnimAssetsLoadComplete);
    /// <summary>A unit has a new buff, which is shown beside the unit.</summary>
    public static readonly GameEvent<BuffUIData> UIBuffAdd = new(GameMessage.UIBuffAdd);
    public static readonly GameEvent<BuffUIData> UIBuffUpdate = new(GameMessage.UIBuffUpdate);
    public static readonly GameEvent<BuffUIData> UIBuffRemove = new(GameMessage.UIBuffRemove);
    /// <summary>The local player has a new buff. Unlike the three events above, this also includes hidden buffs.</summary>
    public static readonly GameEvent<BuffUIData> UIBuffPlayerAdd = new(GameMessage.UIBuffPlayerAdd);
    public static readonly GameEvent<BuffUIData> UIBuffPlayerUpdate = new(GameMessage.UIBuffPlayerUpdate);
    public static readonly GameEvent<BuffUIData> UIBuffPlayerRemove = new(GameMessage.UIBuffPlayerRemove);
    /// <summary>There is a new entry in the local player's list of buffs.</summary>
    public static readonly GameEvent LuaBuffPlayerAdd = new(GameMessage.LuaBuffPlayerAdd);
    public static readonly GameEvent LuaBuffPlayerUpdate = new(GameMessage.LuaBuffPlayerUpdate);
    public static readonly GameEvent LuaBuffPlayerRemove = new(GameMessage.LuaBuffPlayerRemove);
    /// <summary>The local player's unit was created.</summary>
    public static readonly GameEvent Create_PlayerSelf_Unit = new(GameMessage.Create_PlayerSelf_Unit);
    /// <summary>A property of the local player has changed.</summary>
    public static readonly GameEvent HeroPropChanged = new(GameMessage.HeroPropChanged);
    /// <summary>The player has used the joystick during a walk along a path, which ends the walk.</summary>
    public static readonly GameEvent HeroRunBreakPathFinding = new(GameMessage.HeroRunBreakPathFinding);
    /// <summary>The player is near something that can bring ghosts back to life.</summary>
    public static readonly GameEvent Death_OnEnterReborn = new(GameMessage.Death_OnEnterReborn);
    public static readonly GameEvent Death_OnExitReborn = new(GameMessage.Death_OnExitReborn);
    /// <summary>The skills of the local player may have changed.</summary>
    public static readonly GameEvent LevelMsg_SkillChanged = new(GameMessage.LevelMsg_SkillChanged);
    public static readonly GameEvent<ClientLua_LockUnitMsg> MainWnd_onSetLockInfo = new(GameMessage.MainWnd_onSetLockInfo);
    /// <summary>Carries the id of the container.</summary>
    public static readonly GameEvent<uint> LevelMsg_OnOpenContainer = new(GameMessage.LevelMsg_OnOpenContainer);
    /// <summary>Carries the id of the container, or null to close any.</summary>
    public static readonly GameEvent<uint?> LevelMsg_OnCloseContainer = new(GameMessage.LevelMsg_OnCloseContainer);
    /// <summary>A unit has appeared. Carries its id. Without an id, the player has joined a voice room.</summary>
    public static readonly GameEvent<uint> OnJoinRoomCompleteNotify = new(GameMessage.OnJoinRoomCompleteNotify);
}
