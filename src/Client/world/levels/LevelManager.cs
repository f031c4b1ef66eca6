using System.Collections;
using System.Numerics;
using Engine;
using Engine.Assets;
using Engine.Audio;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Minimap;
using Tovrin;

namespace Game;

/// <summary>
/// The current level, from loading its scene until the player leaves. Each type of level has its own class, and each visit
/// its own object.
/// </summary>
[ForScripts]
public partial class LevelManager : LevelUnitManager, ILevelManager
{
    const uint PauseMessage = (uint)ServerMessageID.ServerSwitchGameRsp;

    /// <summary>The pattern in which units fade and snow settles.</summary>
    const string DissolveNoise = "Effect/1001/Textures/dissolve_noise.png";

    const string DefaultWeather = "Effect/1000/Prefabs/WeatherPrefab.prefab";

    /// <summary>The functions that create levels, by type. Other code can add types.</summary>
    public static Dictionary<LevelTypeE, Func<LevelManager>> sLevelManagerLst { get; } = new()
    {
        [LevelTypeE.sandBox] = () => new SandBoxLevelManager(),
        [LevelTypeE.common] = () => new SandBoxLevelManager(),
        [LevelTypeE.dungeon] = () => new SandBoxLevelManager(),
        [LevelTypeE.guide] = () => new BeginnerGuideLevelManager(),
        [LevelTypeE.interior] = () => new InteriorLevelManager(),
    };

    StatusE status;

    public LevelManager(IWorldMap worldMap)
    {
        WorldMap = worldMap;
        StaticLayoutManager = new StaticLayoutManager(this);
        GNetManager.Instance.AddNetMsgReceiver(PauseMessage, OnPauseOrResume);
    }

    /// <summary>The states of a level, in their order.</summary>
    public enum StatusE
    {
        waiting,
        loading,
        loaded,
        destroying,
        destroyed,
    }

    public LevelTypeE LevelType { get; private set; }

    public bool LevelLoadCompleted => status == StatusE.loaded;

    public IWorldMap? WorldMap { get; private set; }

    public bool IsGroundLoading => WorldMap?.WorldMapManager.worldPainter is { IsLoading: true };

    public CameraCtrl? CameraCtrl { get; private set; }

    public float CameraTargetRotation => CameraCtrl?.CameraTargetRotation ?? 0;

    public bool IsDungeon => LevelType == LevelTypeE.dungeon;

    /// <summary>Whether this is the tutorial. Also true inside houses.</summary>
    public bool IsGuide => LevelType is LevelTypeE.guide or LevelTypeE.interior;

    /// <summary>Whether the server has paused the game.</summary>
    public bool isPause { get; set; }

    /// <summary>For scripts: the real time at which the level started to load.</summary>
    public float LastChangeWorldTimeStamp { get; set; }

    protected virtual string SceneName => "LevelScene";

    protected virtual string WeatherPrefab => DefaultWeather;

    protected static LevelData Data => GameApp.Instance.GameData.CurLevelData;

    /// <summary>Almost every level needs these assets, and they load slowly. So they load during the login.</summary>
    internal static void ReadAhead()
    {
        RM.GetInstance().LoadResourceAsync<ObjectTemplate>(DefaultWeather, null);
        foreach (string material in new[] { FootShades.Paint, MapRoad.StoneRoad, MapRoad.Path })
            RM.GetInstance().LoadResourceAsync<Material>(material, null);
    }

    /// <summary>Null if there is no such type.</summary>
    public static LevelManager? CreateLevel(LevelTypeE levelType)
    {
        var level = sLevelManagerLst.GetValueOrDefault(levelType)?.Invoke();
        level?.Initial(levelType);
        return level;
    }

    public void Initial(LevelTypeE levelType) => LevelType = levelType;

    public IEnumerator LoadLevel()
    {
        LastChangeWorldTimeStamp = (float)Clock.RealTime;
        status = StatusE.loading;
        yield return LoadSceneAsync();
    }

    /// <summary>A coroutine that loads the scene, the map, the weather and the camera.</summary>
    public IEnumerator LoadSceneAsync()
    {
        yield return OnLoadSceneAsync();
        status = StatusE.loaded;
        yield return WorldMap!.Initial();
        PaintFirstGround();
        yield return OnLoadSceneComplete();
        LuaInstance.luaEnv.Collect();
        CameraCtrl = CreateCameraCtrl();
    }

    public IEnumerator LoadSceneComplete()
    {
        // The minimap loads before the objects, because they add their icons to it from the next frame on.
        WorldMap!.MiniMap?.Load();
        WorldMapManager.ReadLocalPrefabData(Data.staticPrefabPath);
        Screen.Gpu.Globals.Set("_DissolveTex", RM.GetInstance().LoadResource<Texture>(DissolveNoise));
        yield return OnLoadSceneComplete();
        WorldMap.MiniMap?.PaintAll();
    }

    /// <summary>A coroutine that loads the scene.</summary>
    public virtual IEnumerator OnLoadSceneAsync()
    {
        var scene = SceneLoader.Load(SceneName);
        try
        {
            yield return scene;
        }
        finally
        {
            SceneLoader.Cancel(scene); // The player may have left in the meantime.
        }
        if (!scene.Succeeded)
            throw new InvalidDataException($"The scene \"{SceneName}\" of the level can't be loaded");
    }

    /// <summary>A coroutine that runs twice: after the map has loaded, and after everything else has.</summary>
    public virtual IEnumerator OnLoadSceneComplete()
    {
        WeatherManager.Instance.Enable(WeatherPrefab);
        if (UtilFunc.CanBYieldReturnNull)
            yield return null;
    }

    public virtual CameraCtrl CreateCameraCtrl() => new(Data, GameApp.Instance.UnitManager!);

    /// <summary>The last step when the player leaves.</summary>
    public virtual void OnExitSceneAsync() => WeatherManager.Instance.Disable();

    /// <summary>For scripts: the player has tapped the world.</summary>
    public virtual void ClickWorldPos(Vector3 worldpos) { }

    public override void Update()
    {
        if (!LevelLoadCompleted)
            return;
        UpdateStaticPrefab();
        WorldMap?.Update();
        CameraCtrl?.Update();
    }

    /// <summary>The server has paused or resumed the game.</summary>
    public void OnPauseOrResume(GEvent e)
    {
        const int Done = 0;
        const int Pause = 0;
        var response = (Server_Switch_Game_Rsp)e.Data!;
        if (response.Result == Done)
            isPause = response.Operator == Pause;
    }

    public void DestroyLevel()
    {
        Destroy();
        SoundManager.Instance.StopAllBGM(StopMode.AllowFadeout);
        GNetManager.Instance.RemoveNetMsgReceiver(PauseMessage, OnPauseOrResume);
        GameApp.Instance.FairyManager.ForceCloseAllWnds();
        CameraCtrl?.Destroy();
        status = StatusE.destroying;
        GameApp.Instance.CdManager.Reset();
        DestroyManagerData();
        OnExitSceneAsync();
        status = StatusE.destroyed;
        GameEvents.LevelMsg_ExitSceneComplete.Raise();
    }

    /// <summary>Loading the ground takes a while, so it starts early around the player's first position.</summary>
    void PaintFirstGround()
    {
        if (GameApp.Instance.GameData.SelfCreature?.Prop is not { } player)
            return;
        var position = new Vector3(Hundredths(ValueType.PropPosX), 0, Hundredths(ValueType.PropPosZ)) / 100;
        WorldMap!.WorldMapManager.worldPainter?.PaintAround(position);

        int Hundredths(ValueType type) => player.PropertyInt.FirstOrDefault(property => property.Type == type)?.Value ?? 0;
    }

    /// <summary>Clears what other managers store for the level.</summary>
    public void DestroyManagerData()
    {
        var game = GameApp.Instance;
        game.InteractionManager.Clear();
        game.PlayerDeathManager.Clear();
        game.UnitUptMgr.OnSceneChanged();
        game.GameData.Destroy();
        WorldMap?.Destroy();
        WorldMap = null;
        MiniMapManager.OnSceneChanged();
        game.UnitManager.Destroy();
        game.EffectManager.Destroy();
        game.PrefabManager.Destroy();
        RM.GetInstance().UnLoadAllAssetBundle();
    }
}
