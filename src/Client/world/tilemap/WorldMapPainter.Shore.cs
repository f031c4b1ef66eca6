/*
 * Draws the shore with a fixed pool of objects, placed on land cells near the centre of the screen
 * that have a side without land. DrawFallOff fills the pool once with inactive objects and picks
 * the sprites for the environment. FallOffUpdate hands the pool out again from the start whenever
 * the centre enters another cell, and PlaceFallOff sets the position, texture and open sides. An
 * object doesn't belong to a cell, so the look has to follow from the cell's coordinates alone, or
 * the shore would change as the view moves.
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
    public const int FALLOFF_SPRITES_COUNT = 5;
    public const int FALLOFF_COUNT = 200;

    const float FallOffScale = 26.75f;
    const float FallOffAltitude = -0.2f;

    static readonly int faceVector = ShaderValue.Id("_FaceVector");
    static readonly int mainTexture = ShaderValue.Id("_MainTex");

    readonly List<MeshRenderer> fallOffs = [];
    readonly Dictionary<string, List<Sprite?>> falloffSprites = [];
    readonly LandMask landMask = new();
    List<Sprite?> currentFalloffSprites = [];
    ObjectTemplate? falloff;
    /// <summary>
    /// The cell for which the objects were last placed. Null forces a new placement, because no
    /// cell equals it.
    /// </summary>
    GridPoint? fallOffCenter;

    /// <summary>The area around the view in which the edge of the land is drawn, in cells.</summary>
    public int fallOffWidth { get; set; } = 22;

    public int fallOffHeight { get; set; } = 22;

    /// <summary>The name of the assets for shores and water in this level.</summary>
    static string SceneEnvironment => GameApp.Instance.GameData.CurLevelData.CurDungeon == DungeonTypeE.BRAZMORRIA
        && GameApp.Instance.LevelManager?.LevelType == LevelTypeE.dungeon ? "brazmoria" : "forest";

    /// <summary>A pseudorandom number below the maximum. The same cell always gets the same number.</summary>
    public static int RandomVec2(int x, int z, int max)
    {
        float sine = MathF.Sin((58f * x + 78f * z) * 43758f);
        // Maps the sine from -1..1 to 0..1, then truncates: with a maximum of 5, a sine of 0 gives
        // 2.5 and so 2. A sine of exactly 1 would give 5 itself, so 0.995 replaces it and gives 4.
        return (int)((sine == 1 ? 0.995f : (sine + 1) * 0.5f) * max);
    }

    /// <summary>A coroutine that creates the objects for <see cref="FallOffUpdate"/>.</summary>
    public IEnumerator DrawFallOff()
    {
        if (!WorldMapManager.FALLOFF_SWITCH)
            yield break;
        if (falloff == null)
        {
            Log.Error("The edge of the land can't be drawn, because its template is missing");
            yield break;
        }
        GetFalloffSprites(SceneEnvironment);
        var parent = new SceneObject("FallOff", mapRoot!.Transform);
        for (int i = 0; i < FALLOFF_COUNT; i++)
        {
            var piece = falloff.Instantiate(parent.Transform);
            piece.Name = "falloff_" + i;
            piece.Active = false;
            piece.Transform.LocalScale = new Vector3(FallOffScale);
            var renderer = piece.GetOrAdd<MeshRenderer>();
            renderer.SortingOrder = SORTING_ORDER_FALL_OFF;
            fallOffs.Add(renderer);
            if (UtilFunc.CanBYieldReturnNull)
                yield return null;
        }
    }

    /// <summary>Called each frame. Places the objects along the edge of the land around the centre of the screen.</summary>
    public void FallOffUpdate(Vector3 center)
    {
        if (!WorldMapManager.FALLOFF_SWITCH || fallOffs.Count == 0)
            return;
        var cell = worldGen.WorldToCell(center);
        if (cell == fallOffCenter)
            return;
        fallOffCenter = cell;
        int used = 0;
        for (int x = cell.x - fallOffWidth / 2; x < cell.x + fallOffWidth / 2; x++)
        {
            for (int y = cell.y - fallOffHeight / 2; y < cell.y + fallOffHeight / 2; y++)
            {
                // Only land cells get an object, so a border between land and water is drawn once,
                // from the land side.
                if (!IsLand(x, y))
                    continue;

                // West, east, south and north. 0 where the land continues.
                var openSides = new Vector4(
                    IsLand(x - 1, y) ? 0 : -1, IsLand(x + 1, y) ? 0 : 1, IsLand(x, y - 1) ? 0 : -1, IsLand(x, y + 1) ? 0 : 1);
                if (openSides == Vector4.Zero)
                    continue;
                // For example, a cell with water only to the east passes (0, 1, 0, 0).
                PlaceFallOff(fallOffs[used], x, y, openSides);

                // If there aren't enough objects, the last one stands for all remaining edges, and is hidden below.
                used = Math.Min(used + 1, fallOffs.Count - 1);
            }
        }
        // Hides what the previous placement used beyond this one. Because the last index is
        // included, at most 199 of 200 objects are visible.
        for (int i = used; i < fallOffs.Count; i++)
            fallOffs[i].Object.Active = false;
    }

    /// <summary>
    /// An unknown environment keeps the current sprites. The list is cached even if it contains
    /// nulls, so failed sprites aren't loaded again.
    /// </summary>
    public void GetFalloffSprites(string environment)
    {
        if (environment is not ("forest" or "brazmoria"))
            return;
        if (!falloffSprites.TryGetValue(environment, out var sprites))
            falloffSprites[environment] = sprites = LoadFalloffSprites(environment);
        currentFalloffSprites = sprites;
    }

    /// <summary>
    /// The sprite at index 0 comes from falloff_01.png, and so on. The literal 0 in the name suits
    /// only numbers of one digit.
    /// </summary>
    public List<Sprite?> LoadFalloffSprites(string environment) =>
    [
        .. Enumerable.Range(1, FALLOFF_SPRITES_COUNT)
            .Select(i => LoadSprite($"{Folder}/Textures/{environment}_falloff/falloff_0{i}.png")),
    ];

    void ForgetFallOff() => fallOffCenter = null;

    bool IsLand(int x, int y) => WorldMapManager.GroundWalkable((GROUND)worldGen.GetGroundHashWithShiftCell(x, y));

    void PlaceFallOff(MeshRenderer piece, int x, int y, Vector4 openSides)
    {
        const float scale = WorldMapGenerator.mapScale;
        piece.Object.Active = true;
        // Adding 0.5 moves from the corner of the cell to its middle.
        piece.Transform.Position = new Vector3((x + 0.5f) * scale, FallOffAltitude, (y + 0.5f) * scale);
        int spriteIndex = RandomVec2(x, y, FALLOFF_SPRITES_COUNT);
        var values = piece.Values();
        // Without a sprite, the object keeps the texture it had, but still gets its new sides.
        if (spriteIndex >= 0 && spriteIndex < currentFalloffSprites.Count && currentFalloffSprites[spriteIndex] is { } sprite)
            values.Set(mainTexture, sprite.Texture);
        values.Set(faceVector, openSides);
    }
}
