using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>What the server tells a unit, and what it does by default.</summary>
public partial class UnitBase
{
    const string IdleLoop = "idle_loop";
    const string RunLoop = "run_loop";
    const string GhostIdle = "idle";

    /// <summary>What it plays as soon as its picture is there.</summary>
    public string DefaultAnimation { get; set; } = "";

    public bool AnimIsLoop { get; set; }

    public float AnimSpeed { get; set; }

    /// <summary>Where it starts.</summary>
    public int AnimPercent { get; set; }

    /// <summary>The latest word on its looks, for when its files are there.</summary>
    public Server_AnimState_Update? FirstInitAnimUpdateCache { get; set; }

    /// <summary>The latest animation that it was told to play, for when its files are there.</summary>
    public Server_AnimState_Play? FirstInitAnimPlayCache { get; set; }

    /// <summary>What it was told to play, one after the other.</summary>
    public List<AnimState_Play> AnimationStateQueue { get; } = [];

    public virtual void ON_Server_AnimState_Play(Server_AnimState_Play message) { }

    public virtual void ON_Server_AnimState_Update(Server_AnimState_Update message) => Skin?.ON_Server_AnimState_Update(message);

    public virtual void ON_Server_Action_Start(Server_Action_Start message) { }

    public virtual void ON_Server_Action_Start_Target(Server_Action_Start message) { }

    public virtual void ON_Server_Action_Stop(Server_Action_Stop message) { }

    public virtual void ON_Server_UpdateSkill_Rsp(Server_UpdateSkill_Rsp message) { }

    public virtual void ON_Server_ForgetSkill_Rsp(Server_ForgetSkill_Rsp message) { }

    public virtual void ON_Server_LearnSkill_Rsp(Server_LearnSkill_Rsp message) { }

    public virtual void netSyncPosition(Server_Pos_Sync message) { }

    public virtual void syncPosition(Vector3 position, float angle) { }

    public virtual Vector3 ForecastPositionNext(int model, float time) => Vector3.Zero;

    /// <summary>A skill is aimed at it; -1: no longer.</summary>
    public virtual void UpdateSkillSelect(int displayEffectID, bool hightlightModel) { }

    public virtual void DisablePlayerOperation() { }

    public virtual void faceToJoystick() { }

    /// <summary>For scripts, which put their own in its place.</summary>
    public void LoseGreenBloodNotify() { }

    /// <summary>Who carries a heavy load walks and stands otherwise.</summary>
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
            Loop(name);
    }

    public virtual void DoIdleAction() => KeepPlaying(IsGhost ? GhostIdle : MappingDefaultAnim(IdleLoop));

    protected virtual void Loop(string name) => Skin?.DoAction(name, true, "", "", 0, 1);

    void KeepPlaying(string name)
    {
        if (Skin?.WexaAnimRender is not { PlayLoop: true } renderer || renderer.AnimName != name)
            Loop(name);
    }
}
