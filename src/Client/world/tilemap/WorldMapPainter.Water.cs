/*
 * Creates the sea and moves it with the view. DrawWave adds the generator of small waves and the
 * sea floor and, if water is switched on, runs DrawWaves, which builds a grid of waves below one
 * ocean object. Without that step ocean stays null, and WaveAnimation and WaterEnable have no
 * effect. Each frame, WaveAnimation turns the grid with the camera and shifts it by whole periods,
 * while OceanUpdate moves the sea floor directly. The waves share one material for the time, and
 * each has its own phase.
 */
using System.Collections;
using System.Numerics;
using Engine;
using Engine.Assets;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

public partial class WorldMapPainter
{
    const float WaveScale = 1.5f;
    const float WaveDepth = -5;

    /// <summary>The distance between columns and rows of waves, before scaling.</summary>
    static readonly Vector2 waveStep = new(10.24f, 1.6f);

    /// <summary>The number of rows after which the pattern repeats.</summary>
    const int RowsPerSwing = 4;

    /// <summary>
    /// Set on the shared material, so one assignment per frame moves all waves.
    /// </summary>
    static readonly int waveSpeedPartID = ShaderValue.Id("_WaveSpeedPart");
    /// <summary>
    /// Set for each wave, as the phase of its row.
    /// </summary>
    static readonly int waveHeightPartID = ShaderValue.Id("_WaveHeightPart");

    readonly Dictionary<string, Sprite?> waterSprites = [];
    readonly List<SpriteRenderer> waves = [];
    Material? waveMat;
    SceneObject? ocean;
    SceneObject? oceanFloor;

    public float waveSpeed { get; set; } = 2.5f;

    /// <summary>The number of columns of waves.</summary>
    public int waveWidth { get; set; } = 8;

    /// <summary>The number of rows of waves.</summary>
    public int waveHeight { get; set; } = 30;

    /// <summary>The distance from the camera to the centre of the water.</summary>
    public float distanceFromCamera { get; set; } = 25;

    /// <summary>Whether the water is visible. Can't be set if the map has no water.</summary>
    public bool WaterEnable
    {
        get => ocean is { Active: true };
        set
        {
            if (ocean != null)
                ocean.Active = value;
        }
    }

    /// <summary>A coroutine that creates the sea floor, or water with waves if the map has no sea of its own.</summary>
    public IEnumerator DrawWave()
    {
        waveGenerator = AddGenerator<WaveGenerator>("wave_generator");
        var template = RM.GetInstance().LoadResource<ObjectTemplate>($"{Folder}/Prefabs/OceanFloor.prefab");
        if (template == null)
        {
            Log.Error("The sea floor can't be drawn, because its template is missing");
        }
        else
        {
            oceanFloor = template.Instantiate(mapRoot!.Transform);
            // The sea floor is created even if it stays hidden, which is the case whenever the
            // water with waves is on.
            oceanFloor.Active = WorldMapManager.OCEAN_FLOOR_SWITCH && !WorldMapManager.WATER_SWITCH;
            if (oceanFloor.Get<MeshRenderer>() is { } renderer)
                renderer.SortingOrder = SORTING_ORDER_OCEAN_FLOOR;
        }
        if (WorldMapManager.WATER_SWITCH)
            yield return DrawWaves();
    }

    /// <summary>Called each frame. The water follows the camera in steps of its pattern, so it seems to stand still.</summary>
    public void WaveAnimation()
    {
        if (ocean == null || waveMat == null || Camera.Main is not { } camera)
            return;
        var forward = Flatten(camera.Transform.Forward);
        var transform = ocean.Transform;
        // Must come before the offset is calculated, because the offset is measured along the axes
        // of the turned grid.
        transform.Rotation = Heading(forward);
        waveMat.Values.Set(waveSpeedPartID, SceneLoader.TimeSinceLoad * waveSpeed);
        // The conjugate of a unit quaternion is its inverse, so this turns the world offset into
        // the grid's own axes: X across the view, Z along it.
        var offset = Vector3.Transform(PointInFrontOf(camera) - transform.Position, Quaternion.Conjugate(transform.Rotation));
        // One column is a full period across, because all columns are alike: 1.5 * 10.24 = 15.36.
        // Along the view it takes four rows: 1.5 * 1.6 * 4 = 9.6. Any other step would make the
        // waves visibly jump.
        float across = WaveScale * waveStep.X;
        float along = WaveScale * waveStep.Y * RowsPerSwing;
        // Moves by at most one period per frame and axis. An offset of -20 becomes -4.64, while a
        // larger jump of the camera is made up over several frames.
        if (MathF.Abs(offset.X) >= across)
            transform.Position += Vector3.Transform(Vector3.UnitX * MathF.CopySign(across, offset.X), transform.Rotation);
        // Heading turns the Z axis onto forward, so forward can be used here without rotating a
        // unit vector.
        if (MathF.Abs(offset.Z) >= along)
            transform.Position += forward * MathF.CopySign(along, offset.Z);
    }

    /// <summary>Called each frame. Keeps the sea floor below the centre of the screen.</summary>
    public void OceanUpdate(Vector3 center)
    {
        if (oceanFloor != null)
            oceanFloor.Transform.Position = new Vector3(center.X, WaveDepth, center.Z);
        if (!offline)
            landMask.Update(center, tilemaps);
    }

    /// <summary>
    /// Null for an unknown environment. A failed load is cached as null too, so it isn't repeated.
    /// </summary>
    public Sprite? GetWaterSprite(string environment)
    {
        if (environment is not ("forest" or "brazmoria"))
            return null;
        if (!waterSprites.TryGetValue(environment, out var sprite))
            waterSprites[environment] = sprite = LoadSprite($"{Folder}/Textures/{environment}_water.png");
        return sprite;
    }

    /// <summary>
    /// Takes a file name with its extension, relative to the texture folder. It affects only waves
    /// that exist already and bypasses the cache of GetWaterSprite.
    /// </summary>
    public void ChangeWaterSprite(string fileName)
    {
        var sprite = LoadSprite($"{Folder}/Textures/{fileName}");
        foreach (var wave in waves)
            wave.Sprite = sprite;
    }

    IEnumerator DrawWaves()
    {
        ocean = new SceneObject("ocean", mapRoot!.Transform);
        var sprite = GetWaterSprite(SceneEnvironment);
        if (sprite != null)
            waveMat?.Values.Set(mainTexture, sprite.Texture);
        // The size of the grid is read here and in AddWave, so later changes to waveWidth or
        // waveHeight don't alter existing waves. The defaults give 8 * 30 = 240 objects.
        for (int i = 0; i < waveWidth; i++)
        {
            for (int j = 0; j < waveHeight; j++)
            {
                waves.Add(AddWave(i, j, sprite));
                if (UtilFunc.CanBYieldReturnNull)
                    yield return null;
            }
        }
        // Starts the grid at its target, including the depth. WaveAnimation only moves it
        // horizontally afterwards.
        if (Camera.Main is { } camera)
            ocean.Transform.Position = PointInFrontOf(camera);
    }

    SpriteRenderer AddWave(int column, int row, Sprite? sprite)
    {
        var piece = new SceneObject($"wave{column}{row}", ocean!.Transform);
        piece.Transform.LocalScale = new Vector3(WaveScale);
        // Centres the grid on its parent, so that it turns around its middle: 8 columns run from
        // -3.5 to 3.5, and 30 rows from -14.5 to 14.5.
        var fromMiddle = new Vector2(column, row) - new Vector2(waveWidth, waveHeight) / 2 + new Vector2(0.5f);
        var position = fromMiddle * WaveScale * waveStep;
        piece.Transform.LocalPosition = new Vector3(position.X, 0, position.Y);
        var wave = piece.Add<SpriteRenderer>();
        wave.SortingOrder = SORTING_ORDER_WAVE;
        wave.Material = waveMat;
        wave.Sprite = sprite;
        wave.Tiled = true;
        // Rows 0 to 3 are a quarter turn apart, and row 4 is back at a full turn. This is the
        // period on which the steps in WaveAnimation rely.
        wave.Values().Set(waveHeightPartID, row * MathF.Tau / RowsPerSwing);
        return wave;
    }

    /// <summary>
    /// A camera at (10, 30, 0) that looks north and down gives (10, -5, 25) at the default
    /// distance, however steep its pitch.
    /// </summary>
    Vector3 PointInFrontOf(Camera camera) =>
        camera.Transform.Position with { Y = WaveDepth } + Flatten(camera.Transform.Forward) * distanceFromCamera;

    /// <summary>
    /// The direction needs a horizontal part, because a vertical one would leave a vector of length
    /// zero.
    /// </summary>
    static Vector3 Flatten(Vector3 direction) => (direction with { Y = 0 }).Normalized();

    /// <summary>
    /// The angle is measured from the Z axis, hence X before Z: forward (1, 0, 0) gives 90 degrees.
    /// </summary>
    static Quaternion Heading(Vector3 forward) =>
        Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(forward.X, forward.Z));
}
