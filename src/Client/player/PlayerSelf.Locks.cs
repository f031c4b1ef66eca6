using Engine;
using Tovrin;

namespace Game;

/// <summary>Times when the player can't do what he wants.</summary>
public partial class PlayerSelf
{
    /// <summary>Seconds for which a request to the server locks its player.</summary>
    public static readonly float TIMEOUT_OPEARATION_LOCK_INTERVAL = 0.3f;

    const int Free = 0;

    /// <summary>The server steers it.</summary>
    const int Steered = 2;

    Action? wanted;

    /// <summary>Seconds that are left of a lock of the client's own.</summary>
    public float TimeOutOperationLock { get; private set; }

    public bool InControl() => OperationLockStatus == Steered;

    public override bool IsLocked() => OperationLock || TimeOutOperationLock > 0 || InForcedMove
        || GameApp.Instance.LevelManager is { isPause: true };

    /// <summary>Its place is the server's business for now.</summary>
    public override bool IsSyncLocked() => OperationLock || TimeOutOperationLock > 0;

    /// <summary>Does nothing while such a lock runs.</summary>
    public void SetTimeOutOperationLock(float t)
    {
        if (TimeOutOperationLock <= 0)
            TimeOutOperationLock = t;
    }

    /// <summary>
    /// Players click faster than servers answer: what is wanted during such a lock waits for its end, and the last counts.
    /// </summary>
    /// <returns>False when none runs.</returns>
    internal bool Postpone(Action action)
    {
        if (TimeOutOperationLock <= 0)
            return false;
        wanted = action;
        return true;
    }

    void CountLockDown()
    {
        if (TimeOutOperationLock > 0)
            TimeOutOperationLock -= Clock.FrameTime;
        if (wanted is not { } action || TimeOutOperationLock > 0)
            return;
        wanted = null;
        if (!IsLocked())
            action();
    }

    /// <summary>The server locks it or lets it go.</summary>
    public virtual void OnLockUserOperation(GEvent e)
    {
        if (!Alive)
            return;
        int before = OperationLockStatus;
        OperationLockStatus = Data.Prop[ValueType.PropLock];
        if (OperationLockStatus == Free)
        {
            TimeOutOperationLock = 0;
            if (before == Steered)
                GameEvents.InControlLockUI.Raise(false);
            return;
        }
        if (State.CurState is HeroStateRunWithNoTag)
            State.OnIdleWithNoTag();
        SendSyncPosition(Skin.Position, beIdle: true);
        if (OperationLockStatus == Steered)
            GameEvents.InControlLockUI.Raise(true);
    }

    public override void NotifyLockInfo(bool bShow, int type)
    {
        var shown = new ClientLua_LockUnitMsg { lockType = type };
        if (bShow && Data != null)
            (shown.targetObjId, shown.displayText) = (Data.UserObjId, Data.Name);
        GameEvents.MainWnd_onSetLockInfo.Raise(shown);
    }
}
