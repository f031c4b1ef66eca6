using System.Numerics;
using Engine;
using Engine.Scenes;
using Tovrin;

namespace Game;

/// <summary>All units of the current level by id, and in the order of their updates.</summary>
[ForScripts]
public partial class UnitManager : BaseManager
{
    /// <summary>Higher ids belong to units that the client created.</summary>
    public const uint LocalStartUnitID = 500000;

    /// <summary>For scripts: the actions of the main window's large button, by priority.</summary>
    public static readonly IReadOnlyList<game_action_type> getCurrPlayerMainBtnActions =
    [
        game_action_type.GameActionBirdcageClear, game_action_type.GameActionPickup, game_action_type.GameActionPick,
        game_action_type.GameActionOpen, game_action_type.GameActionSleepTend,
    ];

    readonly List<string> cantDissolve = ["mandrake_active"];

    /// <summary>Units whose creation is complete. Earlier property changes are only their initial values.</summary>
    readonly HashSet<uint> createdUnits = [];

    readonly List<UnitBase> lightUnits = [];
    int lightsFrame = -1;
    SceneObject? unitRoot;
    SceneObject? unitPool;

    public Dictionary<uint, UnitBase> UnitDic { get; } = [];

    public List<UnitBase> UnitLst { get; } = [];

    public PlayerSelf? Self { get; set; }

    /// <summary>The id of the local player's unit; 0 if there is none.</summary>
    public uint UserObjId { get; set; }

    public int PlayerSelfSan { get; set; } = 200;

    /// <summary>Scripts can store a position here. The client doesn't use it.</summary>
    public Vector3 SelfRuntimePos { get; set; }

    /// <summary>The latest id that the client assigned.</summary>
    public uint CurrentUnitID { get; private set; } = LocalStartUnitID;

    public NearestPrefabSearcher NearPrefabSearcher { get; } = new();

    /// <summary>The parent of all units in the scene.</summary>
    public SceneObject Root
    {
        get
        {
            CreateRoot();
            return unitRoot!;
        }
    }

    /// <summary>For scripts: an inactive object. Everything below it is invisible.</summary>
    public SceneObject Pool
    {
        get
        {
            CreateRoot();
            return unitPool!;
        }
    }

    public virtual bool HasPlayer => Self != null;

    /// <summary>Whether the player's unit has its data and its objects in the scene.</summary>
    public virtual bool PlayerIsComplete => Self is { Alive: true, BLoadSkinComplete: true };

    /// <summary>Null while the player has no unit.</summary>
    public virtual Vector3? PlayerPosition => Self?.Skin?.Position;

    /// <summary>The player's figure. Null while the player has no unit.</summary>
    public virtual SceneObject? PlayerModel => Self?.Skin?.SkinObj;

    /// <summary>The player's unit for path finding and collisions. Null while there is none.</summary>
    public virtual IMapUnit? SelfOnMap => Self;

    public virtual IReadOnlyList<ILightSource> LightSources => LightItemLst;

    /// <summary>The units that give light. Updated once per frame, because at night every unit is compared with them.</summary>
    public List<UnitBase> LightItemLst
    {
        get
        {
            if (lightsFrame != Clock.Frame)
                UpdateLightUnits();
            return lightUnits;
        }
    }

    static IWorldMap? Map => GameApp.Instance.LevelManager?.WorldMap;

    public void UpdateLightUnits()
    {
        lightsFrame = Clock.Frame;
        lightUnits.Clear();
        foreach (var unit in UnitLst)
        {
            if (unit is { Alive: true, Data.Prop.LightRange: > 0 })
                lightUnits.Add(unit);
        }
    }

    public UnitBase? GetUnitByObjId(uint objId) => UnitDic.GetValueOrDefault(objId);

    /// <summary>The unit of a player.</summary>
    public UnitBase? GetUnitByUserId(long role) => UnitLst.Find(unit => unit is { Alive: true, Data: { } data } && data.UserId == role);

    public UnitBase? GetUnitByObjName(string prefab) => UnitLst.Find(unit => unit.Data?.Prefab == prefab);

    /// <summary>The unit of that prefab nearest to the player. Ignores heights.</summary>
    /// <param name="fits">An additional condition.</param>
    public UnitBase? GetNearest(string prefab, Predicate<UnitBase>? fits = null)
    {
        if (Self?.Skin is not { } player)
            return null;
        UnitBase? nearest = null;
        float least = float.MaxValue;
        foreach (var unit in UnitLst)
        {
            if (!unit.Alive || unit.Data.Prefab != prefab || fits?.Invoke(unit) == false)
                continue;
            var offset = unit.Skin.Position - player.Position;
            float distance = offset.X * offset.X + offset.Z * offset.Z;
            if (distance < least)
                (nearest, least) = (unit, distance);
        }
        return nearest;
    }

    /// <summary>Registers a unit. It replaces any other unit with this id.</summary>
    public void AddUnitLink(UnitBase unit, uint objId)
    {
        UnitDic[objId] = unit;
        UnitLst.Add(unit);
    }

    /// <summary>Updates a unit again after <see cref="RemoveUnitFromUnitManager"/>.</summary>
    public void AddUnit2UnitManager(UnitBase? unit)
    {
        if (unit == null || !unit.Alive)
            return;
        UnitDic.TryAdd(unit.Data.UserObjId, unit);
        if (!UnitLst.Contains(unit))
            UnitLst.Add(unit);
    }

    /// <summary>The caller updates the unit from now on. It can still be found by id.</summary>
    public void RemoveUnitFromUnitManager(UnitBase unit) => UnitLst.Remove(unit);

    /// <summary>Cleans up after a destroyed unit. It may have moved since its destruction, so the map is notified again.</summary>
    public void Remove(UnitBase? unit)
    {
        if (UnitBase.IsDestroyed(unit))
            return;
        Unregister(unit);
        GameApp.Instance.EffectManager.RemoveUnitEffect(unit);
        Map?.UnitDestroyed(unit);
    }

    public uint CreateLocalUnitID() => ++CurrentUnitID;

    public void ResetLocalUnitIDCount() => CurrentUnitID = LocalStartUnitID;

    /// <summary>False for units that disappear at once when they die.</summary>
    public bool CheckFilterCanDissolve(string prefab) => !cantDissolve.Contains(prefab);

    public void MarkCreateUnit(uint objId) => createdUnits.Add(objId);

    public void UnMarkCreateUnit(uint objId) => createdUnits.Remove(objId);

    public void ClearCreateUnitsMark() => createdUnits.Clear();

    /// <summary>Whether property values are changes, and not the initial values of a new unit.</summary>
    public bool IsPropChanged(uint objId)
    {
        if (!UnitBase.IsDestroyed(GetUnitByObjId(objId)))
            return createdUnits.Contains(objId);
        createdUnits.Remove(objId);
        return true;
    }

    /// <summary>Turns all figures after the camera has moved.</summary>
    public virtual void Face2Camera()
    {
        foreach (var unit in UnitLst)
            unit.Skin?.Face2Camera();
    }

    public void CreateRoot()
    {
        if (unitRoot is { Alive: true })
            return;
        var manager = new SceneObject("__UnitManager") { Persistent = true };
        unitRoot = new SceneObject("root", manager.Transform);
        unitPool = new SceneObject("pool", manager.Transform) { Active = false };
    }

    /// <summary>Does nothing if another unit has taken over the id.</summary>
    void Unregister(UnitBase unit)
    {
        uint objId = unit.Data!.UserObjId;
        if (UnitDic.GetValueOrDefault(objId) != unit)
            return;
        UnitDic.Remove(objId);
        UnitLst.Remove(unit);
    }
}
