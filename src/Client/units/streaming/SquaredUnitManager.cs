using Game;
using Tovrin;

namespace SquaredUnits;

/// <summary>
/// Keeps records of all that only stands around, and makes units of them while they are in view. What the server says of them
/// goes into the record, and on to the unit if there is one.
/// </summary>
[ForScripts]
public sealed partial class SquaredUnitManager : Singleton<SquaredUnitManager>
{
    /// <summary>What moves, fights or is huge is always a unit.</summary>
    const Collision_Type AlwaysThere =
        Collision_Type.Characters | Collision_Type.Flyers | Collision_Type.Sanity | Collision_Type.Giants;

    /// <summary>Owners of owners; a longer chain bites its own tail.</summary>
    const int LongestChain = 16;

    readonly Dictionary<uint, SquaredData> unitData = new(128);
    readonly List<SquaredData> current = [];
    readonly GroundView view = new();

    public SquaredUnitManager()
    {
        GameEvents.GameDisconnectStart.Add(OnSceneChanged);
        GameEvents.GameServerReconnectSuccessMsg.Add(OnSceneChanged);
        GameEvents.GameReconnectOnReturnLoginWnd.Add(OnSceneChanged);
    }

    /// <summary>Everything is a unit from its first moment, as in small rooms.</summary>
    public bool CloseSystem { get; private set; }

    static UnitManager Units => GameApp.Instance.UnitManager;

    /// <summary>The level is left. Its units are somebody else's concern.</summary>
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

    // These answer whether the message was about a record. Otherwise the caller tells the units.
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

        // Somebody may have taken it: it goes with him from now on.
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

    /// <summary>Kept for when it comes into view again.</summary>
    public void OnBuff(uint objId, int guid, StatusBuffItem? buff) => Find(objId)?.SetBuff(guid, buff);

    /// <summary>The caller moves the unit in any case.</summary>
    public void OnServerPosSync(Server_Pos_Sync message) => Find(message.ObjId)?.Merge(message);

    /// <summary>Where all that was built at home stands, seen or not.</summary>
    public void OnServerAllHomebuildingIdRsp(Server_AllHomebuildingId_Rsp message)
    {
        foreach (var building in message.AllHomebuilding)
            Find(building.Id)?.MoveTo(building.X, building.Y, building.Z);
    }

    /// <summary>Each frame: what comes into view becomes a unit, what leaves it is one no longer.</summary>
    public void OnUpdate()
    {
        if (CloseSystem)
            return;
        if (GameApp.Instance.LevelManager?.CameraCtrl?.Camera is { } camera)
            view.Update(camera);
        current.AddRange(unitData.Values);
        foreach (var record in current)
            Follow(record);
        foreach (var record in current)
            ReleaseIfNeeded(record);
        current.Clear();
    }

    void Follow(SquaredData record)
    {
        bool inRange = IsInRange(record);
        if (inRange == record.IsInRange)
            return;
        record.IsInRange = inRange;
        if (inRange)
        {
            Create(record.Appear);
            return;
        }
        GameEvents.OnUnitBaseDestroy.Raise(record.ID);
        GameApp.Instance.LevelManager?.RemoveUnitById(record.ID);
    }

    /// <summary>Who gives light, or hangs on a real unit, becomes one for good.</summary>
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
        Create(record.Appear);
    }

    /// <summary>Unless there is a unit of that number already.</summary>
    /// <param name="drop">How it falls to its place; only when it has just appeared.</param>
    static void Create(Server_Creature_Appear appear, int drop = LevelUnitManager.NoDrop)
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
