/*
 * Turns the server's creature records into units and takes units away again. CreateUnit first
 * removes a unit with the same id, then Make picks the class and SetUp places, dresses and
 * announces the result. The units themselves are held by the UnitManager, and removal also deletes
 * the buffs that the UI keeps for the id. Property messages are buffered from the start of a
 * creation, and SetUp dispatches them once the unit is ready.
 */
using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

/// <summary>The base of all levels: creates units from the server's records and removes them.</summary>
[ForScripts]
public abstract partial class LevelUnitManager : BaseManager, ILevelUnits
{
    /// <summary>
    /// SetUp only looks for the two modes below, so any other value means no flight either.
    /// </summary>
    public const int NoDrop = 0;

    /// <summary>The item flies from the player to its position. An x or z other than 0 replaces the player's.</summary>
    public const int DropFromPlayer = 2;

    /// <summary>The item flies from the given point to its position.</summary>
    public const int DropFromPoint = 3;

    /// <summary>
    /// As a spawn effect, this name only marks the unit as a boss; SetUp starts no effect for it.
    /// </summary>
    internal const string BossEffect = "boss_hp";

    static readonly string[] portals = ["portal_person", "portal_survive"];

    public virtual void Update() { }

    /// <summary>
    /// Exceptions don't reach the caller: they are logged, the half-made unit is discarded and the
    /// result is false.
    /// </summary>
    public virtual bool CreateUnit(Common_Creature data, int dropMode, float x, float y, float z)
    {
        var units = GameApp.Instance.UnitManager;
        // Worked out before the old unit is removed, because the point can depend on the player's
        // unit, which may be the very one being replaced.
        var dropPoint = DropPoint(dropMode, x, y, z);
        var unitData = ObjectPool<UnitData>.New();
        PropMsgBuffer.Begin();
        try
        {
            // A second record for an id replaces the unit rather than updating it. The old one
            // must go at once, since the new one takes over its id.
            if (units.GetUnitByObjId(data.UserObjId) is { } existing)
            {
                existing.LeaveCarried();
                RemoveUnitImmediatelyById(data.UserObjId);
            }
            SetUp(Make(units, unitData, data), data, dropMode, dropPoint);
            units.MarkCreateUnit(data.UserObjId);
            return true;
        }
        catch (Exception e)
        {
            Log.Error($"Unit {data.UserObjId} (\"{data.Prefab}\") can't be created", e);
            units.Discard(unitData, data.UserObjId);
            return false;
        }
        finally
        {
            // Runs on success and failure alike, so that each Begin has its End.
            PropMsgBuffer.End();
        }
    }

    public void RemoveUnitById(uint objId)
    {
        GameApp.Instance.UnitManager.DestroyById(objId);
        GameApp.Instance.GameData.BuffData.DeleteUnit(objId);
    }

    public void RemoveUnitImmediatelyById(uint objId)
    {
        GameApp.Instance.UnitManager.DestroyByIdImmediately(objId);
        GameApp.Instance.GameData.BuffData.DeleteUnit(objId);
    }

    /// <summary>
    /// A message for an unknown id is ignored.
    /// </summary>
    public void syncUnit(Server_Pos_Sync message) =>
        GameApp.Instance.UnitManager.GetUnitByObjId(message.ObjId)?.netSyncPosition(message);

    static Vector3 DropPoint(int dropMode, float x, float y, float z)
    {
        // Coordinates come in hundredths: 250, 0, -100 becomes (2.5, 0, -1). Without a player's
        // unit, DropFromPlayer also uses the point as given.
        if (dropMode != DropFromPlayer || GameApp.Instance.UnitManager.Self?.Skin?.Position is not { } player)
            return new Vector3(x, y, z) / 100;
        // Height is taken from the message even here. With the player at (4, 1, 7), the input 0,
        // 50, 150 gives (4, 0.5, 1.5).
        return new Vector3(x == 0 ? player.X : x / 100, y / 100, z == 0 ? player.Z : z / 100);
    }

    static UnitBase Make(UnitManager units, UnitData unitData, Common_Creature data)
    {
        // Checked first, so the local player's record becomes a PlayerSelf whatever its type or
        // prefab.
        if (data.UserId == GameApp.Instance.GameData.Self.SelfUserId)
        {
            var player = units.CreateUnit<PlayerSelf>(unitData, data);
            // Must follow CreateUnit: the pooled unitData gets this record only through that call.
            units.PlayerSelfSan = unitData.Prop[ValueType.PropSanityCurrent];
            return player;
        }
        if (data.Type == (int)UnitType.VirtualUnit)
            return units.CreateVUnit<UnitVirtual>(unitData, data, animation: "", loop: true, percent: 0, speed: 1);
        return portals.Contains(data.Prefab)
            ? units.CreateUnit<ProtalPerson>(unitData, data)
            : units.CreateUnit<Player>(unitData, data);
    }

    /// <summary>Places a new unit, applies its appearance and announces it.</summary>
    static void SetUp(UnitBase unit, Common_Creature data, int dropMode, Vector3 dropPoint)
    {
        var game = GameApp.Instance;
        var unitData = unit.Data!;
        var skin = unit.Skin!;
        if (data.Animupdate != null)
            unit.ON_Server_AnimState_Update(data.Animupdate);
        // Comes before RaiseUnitMade so that its listeners can already read IsBoss and IsAnimal.
        MarkKind(unitData, data);
        game.UnitManager.RaiseUnitMade(unit, data);
        if (data.SpawnFx is { Length: > 0 } and not BossEffect)
            game.EffectManager.CreateEffect<EffectWithOwner>(unit, data.SpawnFx).SetLifeTime(2).Start();
        // Unlike the drop point, these values are used without dividing by 100.
        var position = new Vector3(unitData.Prop.PosX, unitData.Prop.PosY, unitData.Prop.PosZ);
        skin.Position = position;
        skin.UpdateAnimScalar();
        skin.Face2Camera();
        skin.Show = !unit.IsHidden;
        if (unitData.Type is not (UnitType.Effect or UnitType.VirtualUnit))
            ApplyAppearance(skin, data);
        if (dropMode is DropFromPlayer or DropFromPoint)
        {
            var drop = unit.Component!.GetOrAddComponent<DropComponent>();
            drop.setStartEndInfo(dropPoint, position);
            drop.Enable = true;
        }
        unitData.InitBuffData(data);
        unit.CreatureInitialComplete();
        // Listeners here find the unit placed and dressed, whereas those of RaiseUnitMade above
        // run before it has its position.
        GameEvents.UnitBaseCreated.Raise(unitData.UserObjId);
        skin.FixTexRepeatError();
        skin.ChangeShaderEffect();
        // Set before the messages go out, because UpdateColorCamp skips home units and relies on
        // this flag.
        unit.isHome = DBManager.Getinstance().GetReshomestructure_globalList().FindItemByPrefab(data.Prefab) != null;
        PropMsgBuffer.Instance.DispatchUnitPropMsg();
        if (DBManager.Getinstance().GetResHomeStructureAvatarList().GetConfigByBuild(data.Prefab, unitData.Build)
            is { FxName.Length: > 0 } avatar)
            game.EffectManager.AttachEffect(unit, avatar.FxName, avatar.FxPoint, Vector3.Zero);
    }

    static void MarkKind(UnitData unitData, Common_Creature data)
    {
        if (DBManager.Getinstance().GetReshandbookList().GetItemByPreafab(data.Prefab) is { } entry)
            (unitData.IsBoss, unitData.IsAnimal) = (entry.IsBoss, entry.IsAnimal);
        // Adds to the handbook's answer: the effect can make a unit a boss, but its absence
        // doesn't undo the entry.
        unitData.IsBoss |= data.SpawnFx == BossEffect;
    }

    static void ApplyAppearance(UnitSkinBase skin, Common_Creature data)
    {
        skin.Refresh();
        // Cleared first, so that only the builds of this record remain.
        skin.WexaAnimRender!.ClearOverrrideBuild();
        foreach (string build in data.OverrideBuilds)
            skin.WexaAnimRender.AddOverrideBuild(build);
        skin.SetAvatarProp(data.Prop?.Avatar);
    }
}
