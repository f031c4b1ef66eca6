using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>The class of nearly all units that the server creates, not only of players.</summary>
[ForScripts]
public class Player : Role
{
    const string PetSymbol = "swap_fx";

    readonly (ValueType Type, Action<GEvent> Listener)[] listeners;

    public Player() => listeners =
    [
        (ValueType.PropHealthCurrent, OnHealthChange),
        (ValueType.PropGhostFlag, OnGhostStateChange),
        (ValueType.PropPetEffect, OnCurrentPetEffectChange),
        (ValueType.PropDrawimage, OnCurrentDrawimageChange),
    ];

    /// <summary>For scripts: the ring that shows the unit's range, if it has one.</summary>
    public RingEffectCompoment? ringCompoment => Component?.GetComponent<RingEffectCompoment>();

    public override void OnInitial()
    {
        base.OnInitial();
        AddStates();
        foreach (var (type, listener) in listeners)
            GameApp.Instance.AddOnePropChangeEventWithData(type, listener, Data!.UserObjId);
    }

    public override void OnDestroy()
    {
        base.OnDestroy();
        foreach (var (type, listener) in listeners)
            GameApp.Instance.RemoveOnePropChangeEvent(type, listener, Data!.UserObjId);
    }

    public virtual void OnHealthChange(GEvent e)
    {
        if (Data != null && GameApp.Instance.InteractionManager.CurrentLockObjectID == Data.UserObjId)
            NotifyLockInfo(bShow: true, type: 0);
    }

    public virtual void OnGhostStateChange(GEvent e) { }

    public void OnCurrentPetEffectChange(GEvent e)
    {
        if (Data == null)
            return;
        var effects = GameApp.Instance.EffectManager;
        effects.RemoveUnitEffect(this);
        string name = Data.Prop.GetPropString(ValueType.PropPetEffect, "");
        if (name.Length > 0)
            effects.AttachEffect(this, name, PetSymbol, new Vector3(0, -1, 0));
    }

    /// <summary>The player has chosen an image to show on a sign.</summary>
    public void OnCurrentDrawimageChange(GEvent e)
    {
        if (!Alive || GameApp.Instance.LevelManager is not { } level)
            return;
        string name = Data.Prop.GetPropString(ValueType.PropDrawimage, "");
        if (name.Length == 0)
        {
            if (Skin.DrawObj != null)
                level.PushDrawObj(Skin.DrawObj);
            Skin.DrawObj = null;
        }
        else if (GameApp.Instance.FairyManager.GetItemURL("Resources", name) is { Length: > 0 } url)
            level.BindDrawObj(level.SetDrawObj(Skin.DrawObj, url), this);
    }

    /// <summary>After each action, the server lets a player stand, even one who has kept running.</summary>
    public override void ON_Server_AnimState_Play(Server_AnimState_Play message)
    {
        if (message.Animname == IdleLoop && netPathfindingCompoment is { IsRunning: true })
            message.Animname = MappingDefaultAnim(RunLoop);
        base.ON_Server_AnimState_Play(message);
    }

    /// <summary>The unit plays the animations of the server, beginning with the one in its record.</summary>
    protected virtual void AddStates()
    {
        State.AddState<ActorStateEmpty>(this);
        if (DefaultAnimation.Length > 0)
            AnimationStateQueue.Add(DefaultAnimation, AnimIsLoop, AnimPercent, (int)(AnimSpeed * 100));

        // True: interrupt the current animation.
        State.ChangeState<ActorStateEmpty>(AnimationStateQueue, true);
    }
}
