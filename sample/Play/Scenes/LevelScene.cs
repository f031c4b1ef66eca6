using System.Collections;
using System.Diagnostics;
using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Scenes;
using Game;
using Scenes;
using Tovrin;

namespace Play.Scenes;

/// <summary>A test scene on a map of the sample world. The client runs as in the game, but without a server.</summary>
public abstract class LevelScene : TestScene
{
    /// <summary>The time after which loading a map counts as failed. Slow computers need long, but not this long.</summary>
    static readonly TimeSpan loadTimeout = TimeSpan.FromMinutes(2);

    protected abstract string Map { get; }

    protected virtual day_night_type TimeOfDay => day_night_type.Day;

    protected virtual WeatherData.WeatherTypeE Weather => WeatherData.WeatherTypeE.fine;

    /// <summary>The player's first position.</summary>
    protected virtual Vector3 Start => Vector3.Zero;

    protected sealed override void Build()
    {
        var host = GCore.Instance!;
        host.GCoreStart(new GameApp
        {
            FairyManager = new NoFairyUtils(), UnitManager = NewUnits(), NewLevel = _ => new Level(this),
        });
        host.StartRoutine(Enter());
        Load();
    }

    /// <summary>Sets the level's map.</summary>
    protected virtual void ChooseMap(LevelData level)
    {
        level.mapFilePath = $"map/1000/save/{Map}.bytes";
        level.staticPrefabPath = $"map/1000/save/{Map}.json";
    }

    /// <summary>Creates the objects on the map when it is loaded.</summary>
    protected abstract void Furnish(WorldMapManager map);

    protected virtual UnitManager NewUnits() => new();

    /// <summary>
    /// Loads everything without waiting between frames, so that no time passes in tests and screenshots don't depend on loading
    /// times.
    /// </summary>
    static void Load()
    {
        int frameRate = Screen.TargetFrameRate;
        long start = Stopwatch.GetTimestamp();
        while (!IsComplete && Stopwatch.GetElapsedTime(start) < loadTimeout)
        {
            GameLoop.Step();

            // The game sets its own frame rate when it has started.
            frameRate = Math.Max(frameRate, Screen.TargetFrameRate);
            Screen.TargetFrameRate = 0;
        }
        Screen.TargetFrameRate = frameRate;
        if (!IsComplete)
            throw new TimeoutException($"The scene wasn't loaded within {loadTimeout.TotalMinutes} minutes");
    }

    /// <summary>Whether all painted grounds are loaded.</summary>
    static bool IsComplete => GameApp.bInitialed && !GameApp.isSyncLoading && GameApp.Instance.BInLevel
        && GameApp.Instance.LevelManager!.WorldMap!.WorldMapManager.worldPainter is { } painter
        && painter.tilemaps.Any(layer => layer.chunks != null)
        && painter.tilemaps.All(layer => layer.chunks == null || layer.atlasReady && layer.grid!.meshRenderer.Material != null);

    IEnumerator Enter()
    {
        while (!GameApp.bInitialed)
            yield return null;
        var level = GameApp.Instance.GameData.CurLevelData;
        ChooseMap(level);
        level.weatherData.SetDayData(new Server_Day_Change_Ntf { DayOrNight = TimeOfDay });
        level.weatherData.WeatherType = Weather;
        level.weatherData.snowlevel = Weather == WeatherData.WeatherTypeE.snow ? 1 : 0;

        // In this type of world, the client doesn't report to the server that the player is ready.
        level.CurPlayModel = WorldType.WorldNpcperk;
        GameApp.isSyncLoading = true;
        GameApp.Instance.EnterLevel(LevelTypeE.sandBox, completeCB: null);
    }

    sealed class Level(LevelScene scene) : LevelUnitManager, ILevelManager
    {
        public bool LevelLoadCompleted { get; private set; }

        public IWorldMap WorldMap { get; } = new DefaultWorldMap();

        public CameraCtrl? CameraCtrl { get; private set; }

        public float CameraTargetRotation => CameraCtrl?.CameraTargetRotation ?? 0;

        public IEnumerator LoadLevel()
        {
            yield return SceneLoader.Load("LevelScene");
            LevelLoadCompleted = true;
            yield return WorldMap.Initial();
            CameraCtrl = new CameraCtrl(GameApp.Instance.GameData.CurLevelData, GameApp.Instance.UnitManager);
        }

        public IEnumerator LoadSceneComplete()
        {
            WeatherManager.Instance.Enable("Effect/1000/Prefabs/WeatherPrefab.prefab");
            scene.Furnish(WorldMap.WorldMapManager);
            yield break;
        }

        public override void Update()
        {
            WorldMap.Update();
            CameraCtrl?.Update();
        }

        public void DestroyLevel()
        {
            GameApp.Instance.UnitManager.Destroy();
            WeatherManager.Instance.Disable();
            WorldMap.Destroy();
            CameraCtrl?.Destroy();
        }
    }
}
