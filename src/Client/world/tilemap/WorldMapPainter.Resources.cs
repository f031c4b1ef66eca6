using System.Collections;
using Engine;
using Engine.Assets;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

public partial class WorldMapPainter
{
    const int HighQuality = 2;

    /// <summary>The sprites of all atlases by name. Grounds can share an atlas.</summary>
    readonly Dictionary<string, Sprite?> spriteMap = [];

    /// <summary>Cells that show their old ground until the new one has loaded. Otherwise, the land would have holes.</summary>
    readonly List<(int X, int Y, int Old, int New)> outdatedCells = [];

    /// <summary>The number of materials and atlases that are still loading.</summary>
    int loadingCount;

    /// <summary>Whether painted ground is still invisible because it is loading.</summary>
    public bool IsLoading => loadingCount > 0;

    /// <summary>The images of each ground. They exist from the start, and get their sprites after loading.</summary>
    public Dictionary<int, List<QZTile>> tileDict { get; } = [];

    string Folder => $"Tile/{GetBundle()}";

    public bool IsHighQuality() => offline || GameApp.Instance.FairyManager.mQuality == HighQuality;

    /// <summary>The asset folder for the selected graphics quality.</summary>
    public string GetBundle() => IsHighQuality() ? "1000" : "2000";

    public void LoadTileResources(int groundHash, int tileCount)
    {
        StartLoading(groundHash);
        var tiles = new List<QZTile>(tileCount);
        for (int i = 0; i < tileCount; i++)
            tiles.Add(new QZTile());
        tileDict.TryAdd(groundHash, tiles);
    }

    public IEnumerator LoadTileResourcesAsync(int groundHash, int tileCount)
    {
        LoadTileResources(groundHash, tileCount);
        if (UtilFunc.CanBYieldReturnNull)
            yield return null;
    }

    public IEnumerator LoadAllTileResources()
    {
        foreach (int ground in worldConfig.grounds.Keys)
        {
            if (LoadMissingTiles(ground) is { } loading)
                yield return loading;
            yield return null;
        }
    }

    public IEnumerator LoadOtherResources()
    {
        waveMat = RM.GetInstance().LoadResource<Material>($"{Folder}/Materials/TerrainShaderWave.mat");
        falloff = RM.GetInstance().LoadResource<ObjectTemplate>($"{Folder}/Prefabs/FallOff.prefab");
        if (UtilFunc.CanBYieldReturnNull)
            yield return null;
    }

    public void LoadMaterialComplete(Material? material, int groundHash)
    {
        loadingCount--;

        // The player may have left the level in the meantime.
        if (destroyed)
            return;
        if (material == null)
            Log.Error("没加载到材质球,groundhash = " + groundHash); // "The material hasn't loaded"
        tilemaps[GroundToTilemap[groundHash]].grid!.meshRenderer.Material = material;
        RemoveOutdatedCells(groundHash);
    }

    public void LoadAtlasComplete(SpriteAtlas? atlas, int groundHash)
    {
        loadingCount--;
        if (destroyed)
            return;
        if (atlas == null)
            Log.Error("没加载到地表贴图图集groundHash = " + groundHash); // "The atlas of the ground hasn't loaded"
        if (atlas == null || !worldConfig.grounds.TryGetValue(groundHash, out var ground))
            return;
        if (!tileDict.TryGetValue(groundHash, out var tiles))
            tileDict[groundHash] = tiles = [];
        for (int i = 0; i < MapGround.PieceCount; i++)
        {
            if (i == tiles.Count)
                tiles.Add(new QZTile());
            tiles[i].sprite = FindPiece(atlas, ground, i);
        }
        tilemaps[GroundToTilemap[groundHash]].atlasReady = true;
        RemoveOutdatedCells(groundHash);
    }

    public void RequestAtlas(string tag, Action<SpriteAtlas?> callback) =>
        callback(RM.GetInstance().LoadResource<SpriteAtlas>($"{Folder}/TileAtlas/{tag}.spriteatlas"));

    /// <summary>The sprite of one of the ground's images. All of them must be in one texture.</summary>
    protected virtual Sprite? FindPiece(SpriteAtlas atlas, MapGround ground, int piece) =>
        FindSprite(atlas, $"{ground.tilePath}_{PieceNumber(piece):00}");

    /// <summary>The numbers in atlases start at 1 and skip 17.</summary>
    static int PieceNumber(int piece) => piece < 16 ? piece + 1 : piece + 2;

    /// <summary>Creates a sprite of a whole texture. The pivot is right for waves: slightly below the crest.</summary>
    static Sprite? LoadSprite(string key) => RM.GetInstance().LoadResource<Texture>(key) is { } texture
        ? new Sprite(texture, texture.Area) { Name = key, Pivot = new(0.5f, 0.75f) }
        : null;

    void StartLoading(int groundHash)
    {
        var ground = worldConfig.grounds[groundHash];
        loadingCount += 2;
        RM.GetInstance().LoadResourceAsync<Material, int>(
            $"{Folder}/Materials/{ground.matPath}", LoadMaterialComplete, groundHash);
        RM.GetInstance().LoadResourceAsync<SpriteAtlas, int>(
            $"{Folder}/TileAtlas/{ground.tilePath.ToLowerInvariant()}.spriteatlas", LoadAtlasComplete, groundHash);
    }

    /// <summary>The images of a ground. The first call starts to load them.</summary>
    List<QZTile> Pieces(int ground)
    {
        if (!tileDict.TryGetValue(ground, out var tiles))
        {
            LoadTileResources(ground, MapGround.PieceCount);
            tiles = tileDict[ground];
        }
        return tiles;
    }

    /// <summary>Whether the images and the material of a ground have loaded.</summary>
    bool HasLoaded(int ground) =>
        tilemaps[GroundToTilemap[ground]] is { atlasReady: true, grid.meshRenderer.Material: not null };

    void RemoveOutdatedCells(int ground)
    {
        if (!HasLoaded(ground))
            return;
        for (int i = outdatedCells.Count - 1; i >= 0; i--)
        {
            var (x, y, old, newGround) = outdatedCells[i];
            if (newGround != ground)
                continue;
            outdatedCells.RemoveAt(i);
            DrawSingleTile(x, y, GroundToTilemap[old], old, WorldMapConfig.BASIC_GROUND_LAYER);
        }
    }

    /// <summary>A coroutine that loads the images of a ground. Null if they are already loading, or if there is no such ground.</summary>
    IEnumerator? LoadMissingTiles(int ground) => tileDict.ContainsKey(ground) || !worldConfig.grounds.ContainsKey(ground)
        ? null
        : LoadTileResourcesAsync(ground, MapGround.PieceCount);

    Sprite? FindSprite(SpriteAtlas atlas, string name)
    {
        if (!spriteMap.TryGetValue(name, out var sprite))
            spriteMap[name] = sprite = atlas.Find(name);
        return sprite;
    }
}
