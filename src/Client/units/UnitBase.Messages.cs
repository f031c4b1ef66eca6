using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>The messages that a unit receives from the server, and its default reactions.</summary>
public partial class UnitBase
{
    protected const string IdleLoop = "idle_loop";
    protected const string RunLoop = "run_loop";
    const string GhostIdle = "idle";

    /// <summary>Played as soon as the figure has loaded.</summary>
    public string DefaultAnimation { get; set; } = "";

    public bool AnimIsLoop { get; set; }

    public float AnimSpeed { get; set; }

    /// <summary>How much of the default animation is played, in percent; 0 for all.</summary>
    public int AnimPercent { get; set; }

    /// <summary>Only <see cref="Role"/> adds animations, and only <see cref="ActorStateEmpty"/> plays them.</summary>
    public AnimationQueue AnimationStateQueue { get; } = [];

    public virtual void ON_Server_AnimState_Play(Server_AnimState_Play message) { }

    public virtual void ON_Server_AnimState_Update(Server_AnimState_Update message) => Skin?.ON_Server_AnimState_Update(message);

    public virtual void ON_Server_Action_Start(Server_Action_Start message) { }

    /// <summary>Called for the target of the action, and not for the unit that does it.</summary>
    public virtual void ON_Server_Action_Start_Target(Server_Action_Start message) { }

    public virtual void ON_Server_Action_Stop(Server_Action_Stop message) { }

    public virtual void ON_Server_UpdateSkill_Rsp(Server_UpdateSkill_Rsp message) { }

    public virtual void ON_Server_ForgetSkill_Rsp(Server_ForgetSkill_Rsp message) { }

    public virtual void ON_Server_LearnSkill_Rsp(Server_LearnSkill_Rsp message) { }

    public virtual void netSyncPosition(Server_Pos_Sync message) { }

    public virtual void syncPosition(Vector3 position, float angle) { }

    public virtual Vector3 ForecastPositionNext(int model, float time) => Vector3.Zero;

    /// <summary>Marks the unit while a skill is aimed at it; -1 removes the mark.</summary>
    public virtual void UpdateSkillSelect(int displayEffectID, bool hightlightModel) { }

    public virtual void DisablePlayerOperation() { }

    public virtual void faceToJoystick() { }

    /// <summary>Does nothing, unless scripts replace it.</summary>
    public void LoseGreenBloodNotify() { }

    /// <summary>Units with a heavy load have animations of their own.</summary>
    public string MappingDefaultAnim(string name) => (Data?.BodyState, name) switch
    {
        (1, RunLoop) => "heavy_walk",
        (1, IdleLoop) => "heavy_idle",
        _ => name,
    };

    public virtual void DoRunAction()
    {
        if (IsGhost)
            KeepPlaying(GhostIdle);
        else if (MappingDefaultAnim(RunLoop) is var name && Skin?.WexaAnimRender?.AnimName != name)
            PlayAnimation(name, loop: true);
    }

    public virtual void DoIdleAction() => KeepPlaying(IsGhost ? GhostIdle : MappingDefaultAnim(IdleLoop));

    /// <summary>Starts an animation instead of the current one.</summary>
    public virtual void PlayAnimation(string name, bool loop) => Skin?.DoAction(name, loop);

    void KeepPlaying(string name)
    {
        if (Skin?.WexaAnimRender is not { PlayLoop: true } renderer || renderer.AnimName != name)
            PlayAnimation(name, loop: true);
    }
}
