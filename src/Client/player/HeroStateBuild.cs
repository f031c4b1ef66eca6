using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

/// <summary>
/// The local player's unit builds at home, behind a scaffold, until the server responds or a few seconds have passed.
/// </summary>
[ForScripts]
public sealed class HeroStateBuild : ActorStateBase
{
    const string BuildAnimation = "build_loop";
    const string Scaffold = "generalstructure_level";
    const string BuildSound = "event:/new_QZ/Building/homestructure_level";

    /// <summary>The animation of buildings without a scaffold.</summary>
    const string Shake = "ZodeziduzAdozud_run";

    const string SmallScaffold = "level_small";
    const string LargeScaffold = "level_large";

    const float MaxSeconds = 2;

    static readonly ServerMessageID[] responses = [ServerMessageID.ServerHomeBuildRsp, ServerMessageID.ServerUpgradeBuildingRsp];

    /// <summary>The animation of the scaffold.</summary>
    string flogAnim = "";

    /// <summary>The scaffold. Null if there is none.</summary>
    UnitBase? flogUnit;

    double startTime;

    /// <summary>Builds something new. Structures that don't belong to a home have no scaffold, and don't lock the player.</summary>
    public void Enter(string buildName, Vector3 buildPos)
    {
        Begin();
        if (DBManager.Getinstance().GetReshomestructureList().GetResData(buildName, out var row))
            SetUpScaffold(row!.Buildfx.EndsWith('2') ? LargeScaffold : SmallScaffold, buildPos);
        else
            Exit();
    }

    /// <summary>Upgrades a building.</summary>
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
            structure.PlayAnimation(Shake, loop: false);
            SoundManager.Instance.PlaySound(BuildSound, structure.Skin.SkinObj, volume: 1);
        }
        else
        {
            // The scaffold stands closer to the camera, so that it hides the building.
            SetUpScaffold(row.Anim.EndsWith('1') ? SmallScaffold : LargeScaffold, structure.Skin.Position - new Vector3(0, 0, 0.1f));
        }
    }

    public override void Update()
    {
        base.Update();
        if (Actor?.Skin is { WexaAnimRender.AnimName: not BuildAnimation } skin)
            skin.DoAction(BuildAnimation, loop: true);
        if (Clock.GameTime - startTime > MaxSeconds)
            OnIdleWithNoTag();
    }

    public override void Exit()
    {
        base.Exit();
        foreach (var response in responses)
            GNetManager.Instance.RemoveNetMsgReceiver((uint)response, OnBuildFuncSuccess);
        Actor?.LockOperation(locked: false);
        if (flogUnit is { Alive: true } scaffold)
        {
            scaffold.Skin.WexaAnimRender?.LoadAssetsComplete -= OnFlogAnimLoadComplete;
            GameApp.Instance.LevelManager?.RemoveUnitById(scaffold.Data.UserObjId);
        }
        flogUnit = null;
    }

    /// <summary>The player may leave home before the server has responded.</summary>
    public override void Destroy()
    {
        Exit();
        base.Destroy();
    }

    /// <summary>Stops the building animation, whether the server has accepted or rejected the request.</summary>
    public void OnBuildFuncSuccess(GEvent e) => OnIdleWithNoTag();

    public void OnFlogAnimLoadComplete()
    {
        if (flogUnit is not { Alive: true } scaffold)
            return;
        scaffold.PlayAnimation(flogAnim, loop: false);
        SoundManager.Instance.PlaySound(BuildSound, scaffold.Skin.SkinObj, volume: 1);
    }

    void Begin()
    {
        base.Enter();
        Actor?.LockOperation(locked: true);
        startTime = Clock.GameTime;
        foreach (var response in responses)
            GNetManager.Instance.AddNetMsgReceiver((uint)response, OnBuildFuncSuccess);
    }

    void SetUpScaffold(string animation, Vector3 position)
    {
        flogUnit = UtilFunc.CreateLocalStructure(Scaffold, position);
        flogAnim = animation;
        if (flogUnit?.Skin is not { } skin)
            return;
        if (skin.FirstLoadLock)
            skin.WexaAnimRender!.LoadAssetsComplete += OnFlogAnimLoadComplete;
        else
            OnFlogAnimLoadComplete();
    }
}
