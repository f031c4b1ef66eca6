using Game;
using Tovrin;

namespace SquaredUnits;

/// <summary>
/// Keeps records of all stationary objects, and creates units for them only while they are in view. Messages of the server
/// update the record, and the unit if there is one.
/// </summary>
[ForScripts]
public sealed partial class SquaredUnitManager : Singleton<SquaredUnitManager>
{
    /// <summary>Objects that move, fight or are huge are always units.</summary>
    const Collision_Type AlwaysThere =
        Collision_Type.Characters | Collision_Type.Flyers | Collision_Type.Sanity | Collision_Type.Giants;

    /// <summary>Limits the search through carriers of carriers, which could form a circle.</summary>
    const int MaxOwners = 16;

    readonly Dictionary<uint, SquaredData> unitData = new(128);
    readonly List<SquaredData> updating = [];
    readonly GroundView view = new();

    public SquaredUnitManager()
    {
        GameEvents.GameDisconnectStart.Add(OnSceneChanged);
        GameEvents.GameServerReconnectSuccessMsg.Add(OnSceneChanged);
        GameEvents.GameReconnectOnReturnLoginWnd.Add(OnSceneChanged);
    }

    /// <summary>Turns this class off, so that everything is a unit at once. Used in small rooms.</summary>
    public bool CloseSystem { get; private set; }

    static UnitManager Units => GameApp.Instance.UnitManager;

    /// <summary>Called when the player leaves the level. Its units are destroyed elsewhere.</summary>
    public void OnSceneChanged()
    {
        if (!CloseSystem)
            unitData.Clear();
    }

    public void OnInRougelikeWorld(bool inside)
    {
        CloseSystem = inside;
        OnSceneChanged();
    }

    // The following methods return false if the object has no record. The caller must then notify the unit.
    public bool OnCreatureAppear(Server_Creature_Appear message)
    {
        if (CloseSystem || !IsSquaredUnit(message))
            return false;

        // The record keeps the message, so it must not return to its pool.
        message.AllowCache = false;
        uint id = message.Creature.UserObjId;
        var record = unitData[id] = new SquaredData(message);
        record.IsInRange = HasUnit(id) || IsInRange(record);
        if (record.IsInRange)
            Create(message, message.Summon);
        return true;
    }

    public bool OnCreatureDisappear(Server_Creature_Disappear message)
    {
        if (CloseSystem || !unitData.Remove(message.ObjId))
            return false;
        if (HasUnit(message.ObjId))
            Units.OnDisAppearUnit(message);
        return true;
    }

    public bool OnPropChange(Server_Prop_Change message)
    {
        if (message.Prop == null || Find(message.Prop.ObjId) is not { } record)
            return false;
        record.Merge(message);
        Units.OnPropChange(message);

        // Another unit may have picked up the object, and carries it from now on.
        ReleaseIfNeeded(record);
        return true;
    }

    public bool OnServerActionsChange(Server_Actions_Change message)
    {
        if (Find(message.ObjId) is not { } record)
            return false;
        record.Merge(message);
        if (HasUnit(message.ObjId))
            Units.OnServerActionsChange(message);
        return true;
    }

    public bool OnServerAnimStatePlay(Server_AnimState_Play message)
    {
        if (Find(message.ObjId) is not { } record)
            return false;
        record.Merge(message);
        Units.OnServerAnimStatePlay(message);
        return true;
    }

    public bool OnServerAnimStateUpdate(Server_AnimState_Update message)
    {
        if (Find(message.ObjId) is not { } record)
            return false;
        record.Merge(message);
        Units.OnServerAnimStateUpdate(message);
        return true;
    }

    /// <summary>Stores the buff for the next time that the object comes into view.</summary>
    public void OnBuff(uint objId, int guid, StatusBuffItem? buff) => Find(objId)?.SetBuff(guid, buff);

    /// <summary>Only updates the record. The caller changes the unit.</summary>
    public void OnScaleChange(Server_Scale_Change_Ntf message) => Find(message.ObjId)?.Merge(message);

    /// <summary>Only updates the record. The caller moves the unit.</summary>
    public void OnServerPosSync(Server_Pos_Sync message) => Find(message.ObjId)?.Merge(message);

    /// <summary>Updates the positions of all buildings at home, in or out of view.</summary>
    public void OnServerAllHomebuildingIdRsp(Server_AllHomebuildingId_Rsp message)
    {
        foreach (var building in message.AllHomebuilding)
            Find(building.Id)?.MoveTo(building.X, building.Y, building.Z);
    }

    /// <summary>Called each frame. Creates units that come into view, and removes those that leave it.</summary>
    public void OnUpdate()
    {
        if (CloseSystem)
            return;
        if (GameApp.Instance.LevelManager?.CameraCtrl?.Camera is { } camera)
            view.Update(camera);
        updating.AddRange(unitData.Values);
        foreach (var record in updating)
            UpdateVisibility(record);
        foreach (var record in updating)
            ReleaseIfNeeded(record);
        updating.Clear();
    }

    void UpdateVisibility(SquaredData record)
    {
        bool inRange = IsInRange(record);
        if (inRange == record.IsInRange)
            return;
        record.IsInRange = inRange;
        if (inRange)
        {
            CreateAgain(record);
            return;
        }
        GameEvents.OnUnitBaseDestroy.Raise(record.ID);

        // Carried characters would be destroyed, too, and the server doesn't send them again.
        Units.GetUnitByObjId(record.ID)?.LeaveCarried();
        GameApp.Instance.LevelManager?.RemoveUnitById(record.ID);
    }

    /// <summary>Objects that give light, or that another unit carries, become permanent units.</summary>
    void ReleaseIfNeeded(SquaredData record)
    {
        if (!unitData.ContainsKey(record.ID))
            return;
        var root = FindRoot(record, out uint missing);
        if (root != null && record.LightRange >= 1)
            Release(root);
        else if (root == null && HasUnit(missing))
            Release(record);
    }

    void Release(SquaredData record)
    {
        unitData.Remove(record.ID);
        CreateAgain(record);
    }

    /// <summary>Creates the unit of an object that appeared earlier, unless it already exists.</summary>
    static void CreateAgain(SquaredData record)
    {
        // Otherwise, the effect would start again whenever the object comes back into view.
        if (record.Appear.Creature.SpawnFx != LevelUnitManager.BossEffect)
            record.Appear.Creature.SpawnFx = "";
        Create(record.Appear, LevelUnitManager.NoDrop);
    }

    /// <summary>Creates the unit, unless it already exists.</summary>
    /// <param name="drop">How it falls to its position, if it has just appeared.</param>
    static void Create(Server_Creature_Appear appear, int drop)
    {
        uint id = appear.Creature.UserObjId;
        if (HasUnit(id) || GameApp.Instance.LevelManager is not { } level)
            return;
        level.CreateUnit(appear.Creature, drop, appear.SummonX, appear.SummonY, appear.SummonZ);
        GameEvents.OnJoinRoomCompleteNotify.Raise(id);
    }

    static bool HasUnit(uint id) => !UnitBase.IsDestroyed(Units.GetUnitByObjId(id));

    SquaredData? Find(uint id) => CloseSystem ? null : unitData.GetValueOrDefault(id);
}
