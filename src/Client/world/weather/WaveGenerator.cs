using System.Numerics;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>The types of small waves: glitter on shallow, medium and deep water, and foam at the shore.</summary>
public enum WaveType
{
    WAVE_SHIMMER,
    WAVE_SHORE,
    WAVE_SHIMMER_MED,
    WAVE_SHIMMER_DEEP,
    WAVE_TYPE_END,
}

/// <summary>A small wave on the sea. Waves on open water face the camera, and those at the shore lie flat.</summary>
public sealed class WaveComponent : Component
{
    public WaveType waveType { get; set; }

    protected override void OnFrame()
    {
        if (waveType != WaveType.WAVE_SHORE && Camera.Main is { } camera)
            Transform.Rotation = camera.Transform.Rotation;
    }
}

/// <summary>Creates small waves around the player: glitter on open water, and foam that moves towards the shore.</summary>
public sealed class WaveGenerator : Component
{
    const float Scale = 0.6f;
    const float SpawnRadius = 20;
    const float MaxDistance = 25;

    /// <summary>While more waves than this are visible, new ones only reuse the objects of old ones.</summary>
    const int MaxWaves = 16;

    /// <summary>The pitch of shore waves in degrees: almost flat.</summary>
    const float Tilt = 89;

    static readonly (string Bank, string Build, string Animation)[] configs =
    [
        ("shimmer", "wave_shimmer", "idle"),
        ("wave_shore", "wave_shore", "idle_small"),
        ("shimmer", "wave_shimmer_med", "idle"),
        ("shimmer_deep", "wave_shimmer_deep", "idle"),
    ];

    /// <summary>For each type, how many random positions per second are tried for a new wave.</summary>
    static readonly float[] perSecond = [50, 25, 50, 50];

    /// <summary>For each type, how much of the time until the next wave has passed, from 0 to 1.</summary>
    readonly float[] progress = new float[configs.Length];
    readonly Stack<JAnimRender> storedWaves = [];
    readonly List<JAnimRender> spawnedWaves = [];

    static WorldMapManager? Map => GameApp.Instance?.LevelManager?.WorldMap?.WorldMapManager;

    public void SpawnWave(WaveType type, Vector3 position, Vector3 angles)
    {
        var wave = PopWave();
        wave.Transform.Position = position;
        wave.Transform.EulerAngles = angles;
        wave.Object.GetOrAdd<WaveComponent>().waveType = type;
        var (bank, build, animation) = configs[(int)type];
        wave.Clear();
        wave.SetBank(bank);
        wave.SetBuild(build);
        wave.AddAssets(build);
        wave.Play(animation, ActorFaceEnum.FACING_DOWN, isLoop: false);
    }

    /// <summary>The direction from a position to the nearby shore, in degrees.</summary>
    public float CalcuShoreRotation(Vector3 position)
    {
        var grid = Map!.worldGen!;
        var tile = grid.WorldToTile(position);
        var sum = Vector3.Zero;
        int count = 0;
        for (int x = tile.x - 2; x <= tile.x + 2; x++)
        {
            for (int y = tile.y - 2; y <= tile.y + 2; y++)
            {
                if (!WorldMapManager.GroundWalkable(grid.GetTileInfo(x, y).value))
                    continue;
                sum += grid.TileToWorld(x, y);
                count++;
            }
        }
        var direction = count == 0 ? Vector3.Zero : sum / count - position;
        return float.RadiansToDegrees(MathF.Atan2(direction.X, direction.Z));
    }

    protected override void OnFrame()
    {
        if (Map is not { worldGen: not null } map || Camera.Main is not { } camera
            || GameApp.Instance.UnitManager.PlayerPosition is not { } player)
            return;
        RecycleWave(player);
        if (storedWaves.Count == 0 && spawnedWaves.Count > MaxWaves)
            return;
        for (int i = 0; i < progress.Length; i++)
        {
            progress[i] += Clock.FrameTime * perSecond[i];
            if (progress[i] < 1)
                continue;
            progress[i] = 0;
            var position = player
                + camera.Transform.Right * Dice.Range(-SpawnRadius, SpawnRadius)
                + camera.Transform.Forward * Dice.Range(-SpawnRadius, SpawnRadius);
            TrySpawn((WaveType)i, position with { Y = 0 }, map);
        }
    }

    protected override void OnDestroy()
    {
        storedWaves.Clear();
        spawnedWaves.Clear();
    }

    void TrySpawn(WaveType type, Vector3 position, WorldMapManager map)
    {
        var ground = map.GetGroundUnderFeet(position);
        if (!WorldMapManager.IsOcean(ground))
            return;
        var shimmer = ground switch
        {
            GROUND.OCEAN_SWELL => WaveType.WAVE_SHIMMER_MED,
            GROUND.OCEAN_ROUGH or GROUND.OCEAN_HAZARDOUS => WaveType.WAVE_SHIMMER_DEEP,
            _ => WaveType.WAVE_SHIMMER,
        };
        if (type == shimmer && map.IsSurroundedByWater(position, radius: 9))
            SpawnWave(type, position, Vector3.Zero);
        else if (type == WaveType.WAVE_SHORE && map.IsNearbyLand(position, radius: 6)
            && map.IsSurroundedByWater(position, radius: 5.6f))
            SpawnWave(type, position, new Vector3(Tilt, CalcuShoreRotation(position), 0));
    }

    JAnimRender PopWave()
    {
        if (!storedWaves.TryPop(out var wave))
        {
            var created = new SceneObject("wave", Transform);
            created.Transform.LocalScale = new Vector3(Scale);
            wave = created.Add<JAnimRender>();

            // The animation is so short that it would end before an asynchronous load.
            wave.BLoadAsync = false;
        }
        wave.Object.Active = true;
        spawnedWaves.Add(wave);
        return wave;
    }

    void RecycleWave(Vector3 center)
    {
        for (int i = spawnedWaves.Count - 1; i >= 0; i--)
        {
            var wave = spawnedWaves[i];
            if (!wave.mPlayComplete && Vector3.Distance(wave.Transform.Position, center) <= MaxDistance)
                continue;
            wave.Object.Active = false;
            spawnedWaves.RemoveAt(i);
            storedWaves.Push(wave);
        }
    }
}
