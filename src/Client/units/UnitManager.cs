using System.Numerics;
using Engine;
using Engine.Scenes;
using Tovrin;

namespace Game;

/// <summary>All units of the current level by their numbers, in the order in which they are updated.</summary>
[ForScripts]
public partial class UnitManager : BaseManager
{
    /// <summary>Numbers above are those of units that the client makes by itself.</summary>
    public const uint LocalStartUnitID = 500000;

    /// <summary>For scripts: what the large button of the main window does, the first one first.</summary>
    public static readonly IReadOnlyList<game_action_type> getCurrPlayerMainBtnActions =
    [
        game_action_type.GameActionBirdcageClear, game_action_type.GameActionPickup, game_action_type.GameActionPick,
        game_action_type.GameActionOpen, game_action_type.GameActionSleepTend,
    ];

    readonly List<string> cantDissolve = ["mandrake_active"];

    /// <summary>Units that are complete: only what changes afterwards is news.</summary>
    readonly HashSet<uint> createdUnits = [];

    int lightsFrame = -1;
    SceneObject? unitRoot;
    SceneObject? unitPool;

    public Dictionary<uint, UnitBase> UnitDic { get; } = [];

    public List<UnitBase> UnitLst { get; } = [];

    /// <summary>The local player's unit.</summary>
    public PlayerSelf? Self { get; set; }

    /// <summary>That of the local player's unit; 0: none.</summary>
    public uint UserObjId { get; set; }

    /// <summary>The sanity that the local player has left.</summary>
    public int PlayerSelfSan { get; set; } = 200;

    /// <summary>For scripts.</summary>
    public Vector3 SelfRuntimePos { get; set; }

    /// <summary>The latest number that the client gave away itself.</summary>
    public uint CurrentUnitID { get; private set; } = LocalStartUnitID;

    public NearestPrefabSearcher NearPrefabSearcher { get; } = new();

    /// <summary>What can be seen of units hangs below it.</summary>
    public SceneObject Root
    {
        get
        {
            CreateRoot();
            return unitRoot!;
        }
    }

    /// <summary>An inactive object for what is hidden.</summary>
    public SceneObject Pool
    {
        get
        {
            CreateRoot();
            return unitPool!;
        }
    }

    public virtual bool PlayerIsThere => Self != null;

    /// <summary>The player's unit has its data and can be seen.</summary>
    public virtual bool PlayerIsComplete => Self is { Alive: true, BLoadSkinComplete: true };

    /// <summary>Where the player's unit is seen; none without it.</summary>
    public virtual Vector3? PlayerPosition => Self?.Skin?.Position;

    /// <summary>What is seen of the player's unit; none without it.</summary>
    public virtual SceneObject? PlayerModel => Self?.Skin?.SkinObj;

    /// <summary>The player's unit as others meet it on the map; none without it.</summary>
    public virtual IMapUnit? SelfOnMap => Self;

    public virtual IReadOnlyList<ILightSource> LightSources => LightItemLst;

    /// <summary>The units that give light. Collected once a frame, as each unit is compared with them at night.</summary>
    public List<UnitBase> LightItemLst
    {
        get
        {
            if (lightsFrame == Clock.Frame)
                return field;
            lightsFrame = Clock.Frame;
            field.Clear();
            foreach (var unit in UnitLst)
            {
                if (unit is { Alive: true, Data.Prop.LightRange: > 0 })
                    field.Add(unit);
            }
            return field;
        }
    } = [];

    static IWorldMap? Map => GameApp.Instance.LevelManager?.WorldMap;

    public UnitBase? GetUnitByObjId(uint objId) => UnitDic.GetValueOrDefault(objId);

    /// <summary>The figure of somebody's role.</summary>
    public UnitBase? GetUnitByUserId(long role) => UnitLst.Find(unit => unit is { Alive: true, Data: { } data } && data.UserId == role);

    public UnitBase? GetUnitByObjName(string prefab) => UnitLst.Find(unit => unit.Data?.Prefab == prefab);

    /// <summary>The nearest to the player of those that are drawn as this. Heights don't count.</summary>
    /// <param name="fits">Only those.</param>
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
            var way = unit.Skin.Position - player.Position;
            float distance = way.X * way.X + way.Z * way.Z;
            if (distance < least)
                (nearest, least) = (unit, distance);
        }
        return nearest;
    }

    /// <summary>Makes a unit known under a number, in the place of any other.</summary>
    public void AddUnitLink(UnitBase unit, uint objId)
    {
        UnitDic[objId] = unit;
        UnitLst.Add(unit);
    }

    /// <summary>Takes back one that somebody else has updated meanwhile.</summary>
    public void AddUnit2UnitManager(UnitBase? unit)
    {
        if (unit == null || !unit.Alive)
            return;
        UnitDic.TryAdd(unit.Data.UserObjId, unit);
        if (!UnitLst.Contains(unit))
            UnitLst.Add(unit);
    }

    /// <summary>Somebody else updates it from now on; it can still be found.</summary>
    public void RemoveUnitFromUnitManager(UnitBase unit) => UnitLst.Remove(unit);

    /// <summary>The end of a unit. Until now it may have moved, or come here with the one that carried it.</summary>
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

    /// <summary>Some things are gone at once.</summary>
    public bool CheckFilterCanDissolve(string prefab) => !cantDissolve.Contains(prefab);

    public void MarkCreateUnit(uint objId) => createdUnits.Add(objId);

    public void UnMarkCreateUnit(uint objId) => createdUnits.Remove(objId);

    public void ClearCreateUnitsMark() => createdUnits.Clear();

    /// <summary>False for what a unit came with.</summary>
    public bool IsPropChanged(uint objId)
    {
        if (!UnitBase.IsDestroyed(GetUnitByObjId(objId)))
            return createdUnits.Contains(objId);
        createdUnits.Remove(objId);
        return true;
    }

    /// <summary>The camera has moved.</summary>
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

    /// <summary>Unless another one has its number by now.</summary>
    void Unregister(UnitBase unit)
    {
        uint objId = unit.Data!.UserObjId;
        if (UnitDic.GetValueOrDefault(objId) != unit)
            return;
        UnitDic.Remove(objId);
        UnitLst.Remove(unit);
    }
}
