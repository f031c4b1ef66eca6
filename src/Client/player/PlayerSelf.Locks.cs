using Engine;
using Tovrin;

namespace Game;

/// <summary>Times in which the player can't act.</summary>
public partial class PlayerSelf
{
    /// <summary>Seconds for which a request to the server locks the player.</summary>
    public static readonly float TIMEOUT_OPEARATION_LOCK_INTERVAL = 0.3f;

    const int Free = 0;

    /// <summary>The server controls the player's unit.</summary>
    const int Controlled = 2;

    Action? postponed;

    /// <summary>The remaining seconds of a lock by the client.</summary>
    public float TimeOutOperationLock { get; private set; }

    bool IsBusy => TimeOutOperationLock > 0 || GameApp.Instance.InteractionManager.TakenUnit != 0;

    /// <summary>Whether the server controls the unit instead of the player.</summary>
    public bool InControl() => OperationLockStatus == Controlled;

    public override bool IsLocked() => OperationLock || TimeOutOperationLock > 0 || InForcedMove
        || GameApp.Instance.LevelManager is { isPause: true };

    /// <summary>Whether the position isn't sent to the server for now.</summary>
    public override bool IsSyncLocked() => OperationLock || TimeOutOperationLock > 0;

    /// <summary>Locks the player for some seconds, unless the client has already locked them.</summary>
    public void SetTimeOutOperationLock(float t)
    {
        if (TimeOutOperationLock <= 0)
            TimeOutOperationLock = t;
    }

    /// <summary>
    /// Players click faster than servers respond. While the client has locked the player, or while they take something, their last click waits.
    /// Other locks cancel it.
    /// </summary>
    /// <param name="evenIfLocked">Other locks only cancel a click that has waited.</param>
    internal void DoWhenFree(Action action, bool evenIfLocked = false)
    {
        postponed = IsBusy ? action : null;
        if (!IsBusy && (evenIfLocked || !IsLocked()))
            action();
    }

    /// <summary>Lets a click wait for the next frame.</summary>
    internal void Postpone(Action action) => postponed = action;

    void CountLockDown()
    {
        if (TimeOutOperationLock > 0)
            TimeOutOperationLock -= Clock.FrameTime;
        if (postponed is { } action && !IsBusy)
            DoWhenFree(action);
    }

    /// <summary>The server has locked or unlocked the player.</summary>
    public virtual void OnLockUserOperation(GEvent e)
    {
        if (!Alive)
            return;
        int before = OperationLockStatus;
        OperationLockStatus = Data.Prop[ValueType.PropLock];
        if (OperationLockStatus == Free)
        {
            TimeOutOperationLock = 0;
            if (before == Controlled)
                GameEvents.InControlLockUI.Raise(false);
            return;
        }
        if (State.CurState is HeroStateRunWithNoTag)
            State.OnIdleWithNoTag();
        SendSyncPosition(Skin.Position, beIdle: true);
        if (OperationLockStatus == Controlled)
            GameEvents.InControlLockUI.Raise(true);
    }

    /// <summary>Shows the player as the locked target in the main window. They can still act.</summary>
    public override void NotifyLockInfo(bool bShow, int type)
    {
        var shown = new ClientLua_LockUnitMsg { lockType = type };
        if (bShow && Data != null)
            (shown.targetObjId, shown.displayText) = (Data.UserObjId, Data.Name);
        GameEvents.MainWnd_onSetLockInfo.Raise(shown);
    }
}
