using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

/// <summary>
/// Sends the position of the local player's unit to the server: when it starts or stops, when it isn't where the server expects it
/// from the last message, and at regular intervals.
/// </summary>
public sealed class NetPosSyncCompoment : BaseComponent
{
    /// <summary>The tolerated distance from where the server expects the unit.</summary>
    public static readonly float SYNC_DIST = 0.15f;

    /// <summary>Seconds between the regular messages while the unit moves. Other messages don't postpone them.</summary>
    const float NetRefreshInterval = 2;

    /// <summary>The message with the position. It is reused.</summary>
    readonly Client_Role_Move crm = new();

    Vector3 lastFramePlace;
    Vector3 lastSyncPos;
    float lastSentDirection;
    double lastSyncTime;
    float sinceRegularMessage;

    /// <summary>The server knows that the unit stands still.</summary>
    bool idleSyncLock;

    Vector3 CurrentPosition => UnitBase?.Skin?.Position ?? Vector3.Zero;

    /// <summary>Checks the position in every second frame.</summary>
    public override void Update()
    {
        if (UnitBase is not { Alive: true, HasOwner: false } unit || unit.IsSyncLocked())
            return;
        sinceRegularMessage += Clock.FrameTime;
        if (Clock.Frame % 2 != 0)
            return;
        bool moves = CurrentPosition != lastFramePlace;
        if (moves)
            UncoverMap();
        bool startedOrStopped = moves == idleSyncLock;
        if (startedOrStopped || moves && IsFarFromExpectedPosition(unit))
        {
            syncPosition();
        }
        else if (moves && sinceRegularMessage >= NetRefreshInterval)
        {
            sinceRegularMessage = 0;
            syncPosition();
        }
        RecordLastFrameInfo();
    }

    /// <summary>Sends the position now.</summary>
    /// <param name="position">Ignored. The unit's current position is sent.</param>
    /// <param name="beIdle">The unit counts as standing still, even if it has just moved.</param>
    /// <returns>False if the unit isn't visible.</returns>
    public bool SendSyncPosition(Vector3 position, bool beIdle)
    {
        if (UnitBase?.Skin == null)
            return false;
        if (beIdle)
            RecordLastFrameInfo();
        syncPosition();
        return true;
    }

    /// <summary>Assumes that the server knows the current position, and that the unit stands still there.</summary>
    public void ResetLastFrameInfo()
    {
        ApplyCurrentPostion();
        RecordLastSyncPosInfo();
    }

    /// <summary>The server has moved the unit, so it knows the position.</summary>
    public void ApplyCurrentPostion()
    {
        idleSyncLock = true;
        RecordLastFrameInfo();
        UncoverMap();
    }

    public void RecordLastFrameInfo() => lastFramePlace = CurrentPosition;

    public void RecordLastSyncPosInfo()
    {
        lastSyncPos = CurrentPosition;
        lastSentDirection = UnitBase?.SkinWorldDir_rad ?? 0;
        lastSyncTime = Clock.GameTime;
    }

    bool IsFarFromExpectedPosition(UnitBase unit)
    {
        float distance = (float)(Clock.GameTime - lastSyncTime) * unit.Data!.Prop.Speed;
        var (sin, cos) = MathF.SinCos(lastSentDirection);
        return Vector3.Distance(lastSyncPos + new Vector3(cos, 0, -sin) * distance, CurrentPosition) > SYNC_DIST;
    }

    /// <summary>Sends nothing if the server already knows that the unit stands still.</summary>
    void syncPosition()
    {
        if (UnitBase is not { Alive: true, HasOwner: false } unit || unit.Data.UserObjId != GameApp.Instance.UnitManager.UserObjId)
            return;
        var position = CurrentPosition;
        bool stands = position == lastFramePlace;
        if (stands && idleSyncLock && position == lastSyncPos || GameApp.Instance.ConnectManager.IsExchangingKeys)
            return;
        crm.X = (int)(position.X * 100);
        crm.Z = (int)(position.Z * 100);
        crm.Direction = unit.SkinWorldDir_deg * 100;
        crm.IsIdle = idleSyncLock = stands;
        GNetUtil.SendNetMessage(crm, GGameTcpConnect.Name);
        RecordLastSyncPosInfo();
    }

    static void UncoverMap() => GameApp.Instance.LevelManager?.WorldMap?.MiniMap?.OnPlayerMove();
}
