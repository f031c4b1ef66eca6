using System.Collections;
using Engine;
using Engine.Assets;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

public partial class WorldMapPainter
{
    const int HighQuality = 2;

    /// <summary>The sprites of all atlases, by name: several grounds share one.</summary>
    readonly Dictionary<string, Sprite?> spriteMap = [];

    /// <summary>Cells that still show the ground they had, as their new one hasn't loaded: else one would look through the land.</summary>
    readonly List<(int X, int Y, int Old, int New)> outlived = [];

    /// <summary>Materials and atlases that are on their way.</summary>
    int expected;

    /// <summary>Something that was painted can't be seen yet.</summary>
    public bool IsLoading => expected > 0;

    /// <summary>
    /// The pieces of each ground. They are there as soon as it is painted and get their sprites later, which every cell that
    /// shows them then has.
    /// </summary>
    public Dictionary<int, List<QZTile>> tileDict { get; } = [];

    string Folder => $"Tile/{GetBundle()}";

    public bool IsHighQuality() => offline || GameApp.Instance.FairyManager.mQuality == HighQuality;

    /// <summary>The folder of assets for the quality that the player chose.</summary>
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
        waveMat = RM.GetInstance().LoadResource<Material>($"{Folder}/Materials/TerrainShaderWave.mat", 1);
        falloff = RM.GetInstance().LoadResource<ObjectTemplate>($"{Folder}/Prefabs/FallOff.prefab", 1);
        if (UtilFunc.CanBYieldReturnNull)
            yield return null;
    }

    public void LoadMaterialComplete(Material? material, int groundHash)
    {
        expected--;

        // The level may have ended meanwhile.
        if (destroyed)
            return;
        if (material == null)
            Log.Error("没加载到材质球,groundhash = " + groundHash);
        tilemaps[GroundToTilemap[groundHash]].grid!.meshRenderer.Material = material;
        DropOutlived(groundHash);
    }

    public void LoadAtlasComplete(SpriteAtlas? atlas, int groundHash)
    {
        expected--;
        if (destroyed)
            return;
        if (atlas == null)
            Log.Error("没加载到地表贴图图集groundHash = " + groundHash);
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
        DropOutlived(groundHash);
    }

    public void RequestAtlas(string tag, Action<SpriteAtlas?> callback) =>
        callback(RM.GetInstance().LoadResource<SpriteAtlas>($"{Folder}/TileAtlas/{tag}.spriteatlas", 1));

    /// <summary>The picture of a piece. All those of a ground are in one texture.</summary>
    protected virtual Sprite? FindPiece(SpriteAtlas atlas, MapGround ground, int piece) =>
        FindSprite(atlas, $"{ground.tilePath}_{PieceNumber(piece):00}");

    /// <summary>Atlases count their pieces from 1 and leave out 17.</summary>
    static int PieceNumber(int piece) => piece < 16 ? piece + 1 : piece + 2;

    /// <summary>A whole picture as a sprite; waves hang down from a little below their crests.</summary>
    static Sprite? LoadSprite(string key) => RM.GetInstance().LoadResource<Texture>(key, 1) is { } texture
        ? new Sprite(texture, texture.Area) { Name = key, Pivot = new(0.5f, 0.75f) }
        : null;

    void StartLoading(int groundHash)
    {
        var ground = worldConfig.grounds[groundHash];
        expected += 2;
        RM.GetInstance().LoadResourceAsync<Material, int>(
            $"{Folder}/Materials/{ground.matPath}", LoadMaterialComplete, groundHash, 0, 1);
        RM.GetInstance().LoadResourceAsync<SpriteAtlas, int>(
            $"{Folder}/TileAtlas/{ground.tilePath.ToLowerInvariant()}.spriteatlas", LoadAtlasComplete, groundHash, 0, 1);
    }

    /// <summary>The pieces of a ground, which start to load when it is met for the first time.</summary>
    List<QZTile> Pieces(int ground)
    {
        if (!tileDict.TryGetValue(ground, out var tiles))
        {
            LoadTileResources(ground, MapGround.PieceCount);
            tiles = tileDict[ground];
        }
        return tiles;
    }

    bool IsThere(int ground) =>
        tilemaps[GroundToTilemap[ground]] is { atlasReady: true, grid.meshRenderer.Material: not null };

    void DropOutlived(int ground)
    {
        if (!IsThere(ground))
            return;
        for (int i = outlived.Count - 1; i >= 0; i--)
        {
            var (x, y, old, covered) = outlived[i];
            if (covered != ground)
                continue;
            outlived.RemoveAt(i);
            DrawSingleTile(x, y, GroundToTilemap[old], old, WorldMapConfig.BASIC_GROUND_LAYER);
        }
    }

    /// <summary>Null when there is nothing to load.</summary>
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
