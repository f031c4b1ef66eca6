using Engine.Graphics;
using Tovrin;

namespace Game;

/// <summary>
/// The local player's unit. It moves without waiting for the server, and reports its position. Everything else is decided by the
/// server.
/// </summary>
[ForScripts]
public partial class PlayerSelf : Role
{
    readonly (ValueType Type, Action<GEvent> Listener)[] propListeners;
    readonly (string Name, Action<GEvent> Listener)[] listeners;

    public PlayerSelf()
    {
        listeners =
        [
            (GameMessage.LevelMsg_LeftStick, OnRecvLeftStick),
            (GameMessage.LevelMsg_ClickOnScene, OnClickScreen),
            (GameMessage.LevelMsg_DragItemOnScene, OnDragItemOnScene),
            (GameMessage.LevelMsg_RoleStartPathfinding, OnStartPathfinding),
            (GameMessage.GenerateItem_gotoAndBuild, OnGotoAndBuild),
            (GameMessage.LevelMsg_RightStick, OnRecvRightSkillStick),
            (GameMessage.CD_Btn_Click, OnCD_Click),
            (GameMessage.MainWnd_OnAttackTouched, OnAttackTouched),
            (GameMessage.MainWnd_OnMainBtnTouched, OnMainBtnTouched),
            (GameMessage.MainWnd_OnSubBtnTouched, OnSubBtnTouched),
        ];
        propListeners =
        [
            (ValueType.PropFightState, OnPropFightStateChange),
            (ValueType.PropHungerCurrent, OnCurrentHungerChange),
            (ValueType.PropSanityCurrent, OnCurrentSanityChange),
            (ValueType.PropGhostFlag, OnGhostStateChange),
            (ValueType.PropNewLevel, OnNewLevelChange),
            (ValueType.PropHealthCurrent, OnThreeDataChangedWithAudio),
            (ValueType.PropSanityCurrent, OnThreeDataChangedWithAudio),
            (ValueType.PropLock, OnLockUserOperation),
        ];
    }

    public NetPosSyncCompoment? netPosSyncCompoment { get; private set; }

    public override void OnInitial()
    {
        base.OnInitial();
        foreach (var (name, listener) in listeners)
            GameApp.Instance.AddEventListener(name, listener);
        State.AddState<HeroStatePathfinding>(this);
        State.AddState<HeroStateRunWithNoTag>(this);
        State.AddState<ActorStateIdleWithNoTag>(this);
        State.AddState<HeroStateEmpty>(this);
        State.AddState<HeroStateBuild>(this);
        State.ChangeState<ActorStateIdleWithNoTag>();
        foreach (var (type, listener) in propListeners)
            GameApp.Instance.AddOnePropChangeEventWithData(type, listener, Data!.UserObjId);

        // The first values in a room aren't changes, so they must not trigger effects or sounds.
        (beforeHealth, beforeSanity) = (Data!.Prop[ValueType.PropHealthCurrent], Data.Prop[ValueType.PropSanityCurrent]);
        SoundManager.Instance.SetListenerUnit(this);
        GameApp.Instance.SystemLockManager.SetPlayerPropListenerSwitch(open: true, Data.UserObjId);
        netPosSyncCompoment = Component!.GetOrAddComponent<NetPosSyncCompoment>();
    }

    public override void CreatureInitialComplete()
    {
        SkinWorldDir_deg = 90;
        SkinWorldDir_rad = float.DegreesToRadians(SkinWorldDir_deg);
        base.CreatureInitialComplete();
        netPosSyncCompoment!.ResetLastFrameInfo();
        netPosSyncCompoment.Enable = true;
        if (GameApp.Instance.LocalAnimatorModule.GetRunLocalAnim(LOCAL_ANIM.SWITCH_SCENE) == null)
            return;

        // The unit stays invisible until the arrival animation shows it.
        LockOperation(locked: true);
        Skin!.SetMutiColorImmediately(Color.White with { A = 0 });
    }

    public override void OnUpdate()
    {
        EndExpired();
        base.OnUpdate();
        CountLockDown();
        if (IsLocked() || Data?.Prop[ValueType.PropHide] == 1)
            return;
        if (KeepMoveBtnTouched)
            State.CurActorState?.OnBInMove(bInMove: true);
        if (releaseState == ClientLua_JoystickRight.Aiming)
            CalculateSkillRange();
    }

    public override void OnDestroy()
    {
        base.OnDestroy();
        foreach (var (name, listener) in listeners)
            GameApp.Instance.RemoveEventListener(name, listener);
        if (Data != null)
        {
            foreach (var (type, listener) in propListeners)
                GameApp.Instance.RemoveOnePropChangeEvent(type, listener, Data.UserObjId);
            GameApp.Instance.SystemLockManager.SetPlayerPropListenerSwitch(open: false, Data.UserObjId);
        }
        if (InBattle)
            CancelBattleBgm();
        netPosSyncCompoment = null;
    }

    /// <summary>
    /// Ignores idle and run animations, which the client plays itself. A bite or the next stroke with an axe doesn't end a walk either: the
    /// server may not know yet that the player has left.
    /// </summary>
    public override void ON_Server_AnimState_Play(Server_AnimState_Play message)
    {
        if (Skin is { FirstLoadLock: false } && (message.Animname.StartsWith("run", StringComparison.Ordinal)
            || State.CurState is HeroStatePathfinding or HeroStateBuild
                && (message.Animname == "hurt" || message.Animname.StartsWith("idle", StringComparison.Ordinal))
            || State.CurState is HeroStatePathfinding && !OperationLock))
            return;

        // Animations such as "walk_pre" lead to another one, so they don't repeat.
        if (message.Animname.Contains("pre"))
            message.Isloop = false;
        base.ON_Server_AnimState_Play(message);
    }
}
