using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

/// <summary>
/// The local player's unit works on something at home, which a scaffold hides, until the server has answered. Nobody waits long
/// for that.
/// </summary>
[ForScripts]
public sealed class HeroStateBuild : ActorStateBase
{
    const string BuildAnimation = "build_loop";
    const string Scaffold = "generalstructure_level";
    const string BuildSound = "event:/new_QZ/Building/homestructure_level";

    /// <summary>What buildings without a scaffold play.</summary>
    const string Shake = "ZodeziduzAdozud_run";

    const string Small = "level_small";
    const string Large = "level_large";

    /// <summary>Seconds.</summary>
    const float LongestWait = 2;

    static readonly ServerMessageID[] answers = [ServerMessageID.ServerHomeBuildRsp, ServerMessageID.ServerUpgradeBuildingRsp];

    string flogAnim = "";
    UnitBase? flogUnit;
    double startTime;

    /// <summary>Something new. What is no part of a home has no scaffold, and the player can go away meanwhile.</summary>
    public void Enter(string buildName, Vector3 buildPos)
    {
        Begin();
        if (DBManager.Getinstance().GetReshomestructureList().GetResData(buildName, out var row))
            SetUpScaffold(row!.Buildfx.EndsWith('2') ? Large : Small, buildPos);
        else
            Exit();
    }

    /// <summary>Something that stands already is made better.</summary>
    public override void Enter(uint objid)
    {
        Begin();
        if (GameApp.Instance.UnitManager.GetUnitByObjId(objid) is not { Alive: true } structure
            || !DBManager.Getinstance().GetReshomestructurelevelList().GetResData(structure.Data.Prefab, out var row))
        {
            OnIdleWithNoTag();
        }
        else if (row!.Anim.Length == 0)
        {
            structure.Skin.DoAction(Shake, false, "", "", 0, 1);
            SoundManager.Instance.PlaySound(BuildSound, structure.Skin.SkinObj, 1);
        }
        else
        {
            // Nearer to the camera, so that it hides what it surrounds.
            SetUpScaffold(row.Anim.EndsWith('1') ? Small : Large, structure.Skin.Position - new Vector3(0, 0, 0.1f));
        }
    }

    public override void Update()
    {
        base.Update();
        if (Actor?.Skin is { WexaAnimRender.AnimName: not BuildAnimation } skin)
            skin.DoAction(BuildAnimation, true, "", "", 0, 1);
        if (Clock.GameTime - startTime > LongestWait)
            OnIdleWithNoTag();
    }

    public override void Exit()
    {
        base.Exit();
        foreach (var answer in answers)
            GNetManager.Instance.RemoveNetMsgReceiver((uint)answer, OnBuildFuncSuccess);
        Actor?.LockOperation(false);
        if (flogUnit is { Alive: true } scaffold)
        {
            scaffold.Skin.WexaAnimRender?.LoadAssetsComplete -= OnFlogAnimLoadComplete;
            GameApp.Instance.LevelManager?.RemoveUnitById(scaffold.Data.UserObjId);
        }
        flogUnit = null;
    }

    /// <summary>Who leaves home meanwhile no longer waits.</summary>
    public override void Destroy()
    {
        Exit();
        base.Destroy();
    }

    /// <summary>Whatever the server says.</summary>
    public void OnBuildFuncSuccess(GEvent e) => OnIdleWithNoTag();

    public void OnFlogAnimLoadComplete()
    {
        if (flogUnit is not { Alive: true } scaffold)
            return;
        scaffold.Skin.DoAction(flogAnim, false, "", "", 0, 1);
        SoundManager.Instance.PlaySound(BuildSound, scaffold.Skin.SkinObj, 1);
    }

    void Begin()
    {
        base.Enter();
        Actor?.LockOperation(true);
        startTime = Clock.GameTime;
        foreach (var answer in answers)
            GNetManager.Instance.AddNetMsgReceiver((uint)answer, OnBuildFuncSuccess);
    }

    void SetUpScaffold(string animation, Vector3 place)
    {
        flogUnit = UtilFunc.CreateLocalStructure(Scaffold, place);
        flogAnim = animation;
        if (flogUnit?.Skin is not { } skin)
            return;
        if (skin.FirstLoadLock)
            skin.WexaAnimRender!.LoadAssetsComplete += OnFlogAnimLoadComplete;
        else
            OnFlogAnimLoadComplete();
    }
}
