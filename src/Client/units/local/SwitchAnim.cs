using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// The journey into a dungeon: a worm swallows the player, and the screen turns dark to hide the loading. In the new level,
/// the worm spits the player out. Scripts start the animation, load the level when it is dark, and then send ENTER_SCENE.
/// </summary>
[ForScripts]
public sealed class SwitchAnim : LocalAnimtorBase
{
    public const string PLAY_SWITCH_ANIM_COMPLETE = "PLAY_SWITCH_ANIM_COMPLETE";

    const string LoadingAnimName = "worm_loading";
    const string Idle = "idle_loop";
    const string Catch = "catch";
    const string SpitOut = "idle_spitout";
    const string PlayerSymbol = "swap_player";
    const string Sounds = "/new_QZ/creatures/wormtaxi/wormtaxi_";

    /// <summary>The seconds until the world is dark, and later until it is light again.</summary>
    const float Fade = 2.5f;

    static readonly Color invisible = Color.White with { A = 0 };

    static readonly List<AnimTask> appearTimeline =
    [
        new(WORM_ACTION_NAME.APPEAR_BORN, 0.3f), new(WORM_ACTION_NAME.CATCH, 2), new(WORM_ACTION_NAME.HIDE, 3.5f),

        // Never ends, so that the worm is still there when ENTER_SCENE arrives.
        new(WORM_ACTION_NAME.HIDE, MaxEndTime),
    ];

    /// <summary>Possible positions of the worm around the player, relative to the camera.</summary>
    static readonly Vector3[] cornerOffsets = [new(-2.5f, 0, 0), new(0, 0, 2.5f), new(0, 0, -2.5f), new(2.5f, 0, 0)];

    /// <summary>Where the player arrives. Null until then.</summary>
    Vector3? arrival;

    public override LOCAL_ANIM CURRENT_ANIM_TYPE => LOCAL_ANIM.SWITCH_SCENE;

    /// <summary>Where the worm appears.</summary>
    public Vector3 EndPos { get; private set; }

    static PlayerSelf? Player => GameApp.Instance.UnitManager.Self is { Alive: true } player ? player : null;

    UnitSkinBase? Worm => CurrentModel is { Alive: true } worm ? worm.Skin : null;

    public override void Start()
    {
        Reset();
        CurrentTimeline = appearTimeline;
        LockPlayerSelf();
        GameApp.Instance.EffectManager.StopAllEffectById(GameApp.Instance.UnitManager.UserObjId);
        Enable = true;
        Darken(dark: true, Fade);
    }

    public override void Reset()
    {
        CurrentAnimCommand = COMMAND_ANIM.NONE;
        base.Reset();
    }

    public override void ExecuteAction(WORM_ACTION_NAME action)
    {
        if (action == WORM_ACTION_NAME.APPEAR_BORN)
            Appear();
        else if (action == WORM_ACTION_NAME.CATCH)
            Swallow();
        else if (action == WORM_ACTION_NAME.MOVE2TARGET)
            MoveToEndPos();
        else if (action == WORM_ACTION_NAME.ENTER)
            PlayAll("lure_enter", Idle);
        else if (action == WORM_ACTION_NAME.IDLE)
            PlayAll(Idle);
        else if (action == WORM_ACTION_NAME.HIDE && Worm != null)
        {
            // The player has already arrived. Hiding the worm now would also hide the player inside it for good.
            if (CurrentAnimCommand == COMMAND_ANIM.ENTER_SCENE)
                return;
            MoveModel2GRoot();
            DispatchEvent(PLAY_SWITCH_ANIM_COMPLETE);
        }
    }

    /// <summary>The actions play their sounds themselves.</summary>
    public override void PlayActionSound(WORM_ACTION_NAME action, bool loop) { }

    public override void ReceiveCommand(COMMAND_ANIM command)
    {
        CurrentAnimCommand = command;
        if (command != COMMAND_ANIM.ENTER_SCENE)
            return;
        RemoveLocalAnimCamera();
        Darken(dark: true, 0);
        Darken(dark: false, Fade);
        if (Worm is not { SkinObj: { } shown } worm)
        {
            GameApp.Instance.LocalAnimatorModule.ClearAll();
            return;
        }
        LockPlayerSelf();
        ChangeLayer(shown, from: LocalLayer, to: 0);
        worm.Face2Camera();
        if (Player is { } player)
        {
            var position = player.Skin!.Position;
            arrival = position;
            player.Skin.SetMutiColorImmediately(invisible);
            worm.Position = position + new Vector3(0, 0.2f, 0);
            player.SendSyncPosition(position, beIdle: true);
        }
        var units = GameApp.Instance.UnitManager;
        units.AddUnit2UnitManager(CurrentModel);
        units.AddSkipCullingList([CurrentModel!]); // the worm covers the player inside it
    }

    public override void WexaAnimRender_Complete(bool isloop, string anim_name)
    {
        if (Worm is not { } worm)
            return;
        if (anim_name == Catch)
        {
            worm.FaceDirection = ActorFaceEnum.FACING_RIGHT;
            Play(worm, "move_loop");
            CurrentModel!.SetChildVisable(false);
        }
        if (CurrentAnimCommand != COMMAND_ANIM.ENTER_SCENE)
            return;
        if (anim_name == LoadingAnimName)
        {
            Play(worm, "travel");
            Player?.Skin!.SetMutiColorImmediately(Color.White);
            CurrentModel!.SetChildVisable(true); // otherwise, the worm would carry an invisible player
            SendLocalProtocal_AttachPlayerSelf2Owner(LocalAnimatorModule.WormModel_ID, PlayerSymbol, Vector3.Zero);
            worm.Position = worm.Position with { Y = 0 };
            SendLocalProtocal_AnimPlay(SpitOut, isPush: false, isLoop: false);
        }
        else if (anim_name == SpitOut)
            GameApp.Instance.LocalAnimatorModule.ClearAll();
    }

    /// <summary>Frees the player, even if the worm is gone or the journey ends elsewhere.</summary>
    public override void Destory()
    {
        RemoveLocalAnimCamera();
        Darken(dark: false, 0);
        if (Player is { } player)
        {
            player.LeaveOwner();
            UnlockPlayerSelf();
            player.Skin!.SetMutiColorImmediately(Color.White);
            player.Skin.Position = (arrival ?? player.Skin.Position) with { Y = 0 };
            player.Skin.Face2Camera();
            player.Component!.GetComponent<ShadowComponent>()?.ResetShadowAngle();
        }
        if (CurrentModel is not { Alive: true } worm)
            return;
        GameApp.Instance.UnitManager.RemoveSkipCullingList([worm]);
        worm.Destroy();
    }

    public void LockPlayerSelf() => SetLocked(locked: true);

    public void UnlockPlayerSelf() => SetLocked(locked: false);

    void Appear()
    {
        var position = EndPos = GetAppearPoint();
        float angle = GetAngleToPoint(position, GetBasePoint());
        CreateCreature(LocalAnimatorModule.WormModel_ID, "worm_taxi", "worm_taxi", "worm", "lure_enter", position, angle);
        Worm?.SetNoLigth(noLight: true);
    }

    void Swallow()
    {
        if (Worm is { } worm)
            Play(worm, "glup");
        SendLocalProtocal_AttachPlayerSelf2Owner(LocalAnimatorModule.WormModel_ID, PlayerSymbol, Vector3.UnitZ);
        PlayAll(Catch, LoadingAnimName);
    }

    void MoveToEndPos()
    {
        const int speed = 6;
        if (CurrentModel is not { Alive: true } worm)
            return;
        worm.Face2TargetPos(EndPos);
        SendLocalProtocal_PosSync(EndPos, worm.SkinWorldDir_deg, speed, MOVE_TYPE.SKILL);
        PlayAll("lure_exit", "walk_pre", LoadingAnimName);
    }

    /// <summary>Replaces the current animation by a sequence, whose last animation loops.</summary>
    void PlayAll(params ReadOnlySpan<string> animations)
    {
        for (int i = 0; i < animations.Length; i++)
            SendLocalProtocal_AnimPlay(animations[i], isPush: i > 0, isLoop: i == animations.Length - 1);
    }

    /// <summary>The first possible position that is on land. If none is, the last one.</summary>
    Vector3 GetAppearPoint()
    {
        var middle = GetBasePoint();
        var camera = GameApp.Instance.LevelManager?.CameraCtrl?.CameraTransf;
        var forward = Vector3.Normalize((camera?.Forward ?? Vector3.UnitZ) with { Y = 0 });
        var right = Vector3.Normalize((camera?.Right ?? Vector3.UnitX) with { Y = 0 });
        var positions = Array.ConvertAll(cornerOffsets, offset => middle + forward * offset.Z + right * offset.X);
        var map = GameApp.Instance.LevelManager?.WorldMap;
        int index = Array.FindIndex(positions, position => map?.IsLand(position) != false);
        return positions[index < 0 ? ^1 : index];
    }

    static void SetLocked(bool locked)
    {
        if (Player is not { Skin: { } skin } player)
            return;
        skin.FaceDirection = ActorFaceEnum.FACING_DOWN;
        player.LockOperation(locked);
        skin.DisableTransformChange = locked;
    }

    static void Play(UnitSkinBase worm, string sound) => SoundManager.Instance.PlaySound(Sounds + sound, worm.PrefabRootObj, volume: 1);

    static void Darken(bool dark, float seconds) => WeatherManager.Instance.WeatherObj?.CustomAmbientColor(
        dark, dark || seconds > 0, dark ? Color.Black : Color.White, seconds);
}
