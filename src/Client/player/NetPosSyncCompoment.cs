using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

/// <summary>
/// Tells the server where the local player's unit is: when it starts or stops, when it isn't where the latest word lets the
/// server expect it, and now and then.
/// </summary>
public sealed class NetPosSyncCompoment : BaseComponent
{
    /// <summary>So far from where it is expected it may be, in world units.</summary>
    public static readonly float SYNC_DIST = 0.15f;

    /// <summary>Seconds between two words about a unit that goes straight on.</summary>
    const float NetRefreshInterval = 2;

    readonly Client_Role_Move crm = new();
    Vector3 lastFramePlace;
    Vector3 lastSyncPos;
    float lastSentDirection;
    double lastSyncTime;
    float sinceLastSending;

    /// <summary>The server knows that it stands.</summary>
    bool idleSyncLock;

    Vector3 Place => UnitBase?.Skin?.Position ?? Vector3.Zero;

    /// <summary>Looks every second frame.</summary>
    public override void Update()
    {
        if (UnitBase is not { Alive: true, HasOwner: false } unit || unit.IsSyncLocked())
            return;
        sinceLastSending += Clock.FrameTime;
        if (Clock.Frame % 2 != 0)
            return;
        bool moves = Place != lastFramePlace;
        if (moves)
            SeeLand();
        if (moves == idleSyncLock || moves && IsElsewhere(unit))
        {
            syncPosition();
        }
        else if (moves && sinceLastSending >= NetRefreshInterval)
        {
            sinceLastSending = 0;
            syncPosition();
        }
        RecordLastFrameInfo();
    }

    /// <summary>Tells it now.</summary>
    /// <param name="beIdle">It stands, even if it moved a moment ago.</param>
    /// <returns>False without a unit that can be seen.</returns>
    public bool SendSyncPosition(Vector3 position, bool beIdle)
    {
        if (UnitBase?.Skin == null)
            return false;
        if (beIdle)
            RecordLastFrameInfo();
        syncPosition();
        return true;
    }

    /// <summary>Starts anew with a unit that stands.</summary>
    public void ResetLastFrameInfo()
    {
        ApplyCurrentPostion();
        RecordLastSyncPosInfo();
    }

    /// <summary>The server has put it there, and knows.</summary>
    public void ApplyCurrentPostion()
    {
        idleSyncLock = true;
        RecordLastFrameInfo();
        SeeLand();
    }

    public void RecordLastFrameInfo() => lastFramePlace = Place;

    public void RecordLastSyncPosInfo()
    {
        lastSyncPos = Place;
        lastSentDirection = UnitBase?.SkinWorldDir_rad ?? 0;
        lastSyncTime = Clock.GameTime;
    }

    bool IsElsewhere(UnitBase unit)
    {
        float way = (float)(Clock.GameTime - lastSyncTime) * unit.Data!.Prop.Speed;
        var (sin, cos) = MathF.SinCos(lastSentDirection);
        return Vector3.Distance(lastSyncPos + new Vector3(cos, 0, -sin) * way, Place) > SYNC_DIST;
    }

    /// <summary>That it stands there is told once.</summary>
    void syncPosition()
    {
        if (UnitBase is not { Alive: true, HasOwner: false } unit || unit.Data.UserObjId != GameApp.Instance.UnitManager.UserObjId)
            return;
        var place = Place;
        bool stands = place == lastFramePlace;
        if (stands && idleSyncLock && place == lastSyncPos || GameApp.Instance.ConnectManager.IsExchangingKeys)
            return;
        crm.X = (int)(place.X * 100);
        crm.Z = (int)(place.Z * 100);
        crm.Direction = unit.SkinWorldDir_deg * 100;
        crm.IsIdle = idleSyncLock = stands;
        GNetUtil.SendNetMessage(crm, GGameTcpConnect.Name);
        RecordLastSyncPosInfo();
    }

    static void SeeLand() => GameApp.Instance.LevelManager?.WorldMap?.MiniMap?.OnPlayerMove();
}
