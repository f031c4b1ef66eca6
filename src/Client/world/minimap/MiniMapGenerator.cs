using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>
/// The map of a level's land, as its player knows it: the ground as a drawing, cover over all that was never seen, and signs.
/// It is drawn only when something has changed. Places on it count from its top left, in 2,048ths of a side.
/// </summary>
[ForScripts]
public partial class MiniMapGenerator : IDisposable
{
    const int MapSide = 2048;
    const int UnitsOfTile = 4;

    /// <summary>Times that the surface of a ground is repeated over 32 tiles.</summary>
    const float SurfacesPer32Tiles = 5;

    /// <summary>Larger surfaces are repeated less often.</summary>
    const int UsualSurface = 102;

    static readonly int maskTexture = ShaderValue.Number("_MaskTex");
    static readonly int turn = ShaderValue.Number("_Turn");
    static readonly int surfaces = ShaderValue.Number("_Surfaces");

    /// <summary>By ground; one that can't be loaded isn't asked for again.</summary>
    static readonly Dictionary<GROUND, Texture?> groundTexs = [];

    readonly IWorldMap map;
    Texture? land;
    Texture? mask;
    byte[] maskPixels = [];

    /// <summary>For shaders: what is drawn on the map stands upright on the screen until the player turns the camera.</summary>
    Vector4 upright;
    Material? pen;

    public MiniMapGenerator(IWorldMap map)
    {
        this.map = map;
        LoadScale();
        GameEvents.ServerSendSettingData.Add(LoadScale);
        GameEvents.LevelMsg_CameraTargetRotation.Add(OnMinimapRotate);
    }

    /// <summary>The land, as if all of it were known.</summary>
    public UITexture MinimapTex { get; } = new(null);

    /// <summary>Tiles along a side; the map is square, and a narrow land lies in its middle.</summary>
    public int Side { get; private set; }

    /// <summary>How long a tile is on the map.</summary>
    public float m_tilehight => Side == 0 ? 1 : (float)MapSide / Side;

    /// <summary>Degrees by which the camera is turned, and the map with it.</summary>
    public virtual float Rotation => GameApp.Instance.LevelManager?.CameraTargetRotation ?? 0;

    WorldMapGenerator? Grid => map.WorldMapManager.worldGen;

    /// <summary>The land is there: nothing of it is known yet.</summary>
    public virtual void Load()
    {
        if (Grid is not { worldMap: not null } grid)
            return;
        Side = Math.Max(grid.MapWidth, grid.MapHeight);
        var (sine, cosine) = MathF.SinCos(float.DegreesToRadians(Rotation));
        upright = new Vector4(cosine, sine, 0, 0);
        var gpu = Screen.Gpu;
        land?.Dispose();
        mask?.Dispose();
        int pixels = GameApp.Instance.FairyManager.mQuality == 0 ? MapSide / 4 : MapSide / 2;
        land = gpu.CreateTexture(pixels, pixels, TextureKind.Target, TextureWrap.Clamp, smooth: true, []);
        gpu.Draw(new DrawPass { Target = land, ClearColor = Color.Clear }, []);
        maskPixels = new byte[Side * Side];
        mask = gpu.CreateTexture(Side, Side, TextureKind.Mask, TextureWrap.Clamp, smooth: true, maskPixels);
        MinimapTex.Reload(land, new Vector2((float)pixels / MapSide));
        CoverAll();
        AddStaticIcons();
    }

    /// <summary>Draws all grounds of the land, in the order in which they lie above each other.</summary>
    public void PaintAll()
    {
        if (Grid is not { worldMap: { } tiles } grid)
            return;
        var there = new HashSet<GROUND>();
        foreach (var tile in tiles)
            there.Add(tile.value);
        foreach (int ground in grid.worldConfig.grounds.Keys)
        {
            if (there.Contains((GROUND)ground))
                PaintLayer((GROUND)ground);
        }
    }

    /// <summary>Draws one kind of ground over what is there.</summary>
    public virtual void PaintLayer(GROUND ground)
    {
        if (ground == GROUND.WEB || land is not { Alive: true } || SurfaceOf(ground) is not { } surface)
            return;
        FillMapTempMask(ground);
        pen ??= new Material(ShaderConst.Instance.LoadShader("Tovrin/MinimapLand") ?? Shaders.Find("Copy"));
        pen.Values.Set(maskTexture, mask);
        pen.Values.Set(surfaces, Side * SurfacesPer32Tiles / 32 * UsualSurface / surface.Width);
        pen.Values.Set(turn, upright);
        Screen.Gpu.Copy(surface, land, pen);
    }

    /// <summary>Where a place of the world is on the map.</summary>
    public Vector2 WorldPos2Mini(Vector3 place) => new Vector2(place.X, -place.Z) / (Math.Max(Side, 1) * UnitsOfTile)
        * MapSide + new Vector2(MapSide / 2);

    /// <param name="place">On the ground: x and z.</param>
    public virtual Vector2 WorldPos2Mini(Vector2 place) => WorldPos2Mini(new Vector3(place.X, 0, place.Y));

    /// <summary>For places in hundredths as servers send them.</summary>
    public virtual Vector2 WorldPos2MiniInt100(GridPoint place) => WorldPos2Mini(new Vector2(place.x, place.y) / 100);

    public Vector3 Mini2WorldPos(Vector2 place)
    {
        var world = (place - new Vector2(MapSide / 2)) / MapSide * (Side * UnitsOfTile);
        return new Vector3(world.X, 0, -world.Y);
    }

    /// <summary>Where a unit is on the map; 0,0 for one that isn't there.</summary>
    public Vector2 GetUnitMiniPos(uint objId) =>
        GameApp.Instance.UnitManager.GetUnitByObjId(objId) is { Alive: true } unit ? WorldPos2Mini(unit.Skin.Position) : Vector2.Zero;

    public virtual void Dispose()
    {
        GameEvents.LevelMsg_CameraTargetRotation.Remove(OnMinimapRotate);
        GameEvents.ServerSendSettingData.Remove(LoadScale);
        MinimapTex.Unload();
        MinimapFogTex.Unload();
        land?.Dispose();
        mask?.Dispose();
        cover?.Dispose();
        fog?.Dispose();
        DisposeIcons();
    }

    static Texture? SurfaceOf(GROUND ground)
    {
        if (!groundTexs.TryGetValue(ground, out var surface) || surface is { Alive: false })
        {
            string file = $"map/2000/{ground}.png";
            surface = RM.GetInstance().CheckResExists(file.ToLowerInvariant()) ? RM.GetInstance().LoadResource<Texture>(file, 1) : null;
            groundTexs[ground] = surface;
        }
        return surface;
    }

    /// <summary>Marks the tiles that have this ground.</summary>
    void FillMapTempMask(GROUND ground)
    {
        var grid = Grid!;
        int left = (Side - grid.MapWidth) / 2;
        int below = (Side - grid.MapHeight) / 2;
        for (int y = 0; y < grid.MapHeight; y++)
        {
            for (int x = 0; x < grid.MapWidth; x++)
            {
                maskPixels[(Side - 1 - y - below) * Side + x + left] =
                    grid.GetTileInfo(x, y).value == ground ? byte.MaxValue : byte.MinValue;
            }
        }
        Screen.Gpu.Write(mask!, mask!.Area, maskPixels);
    }
}
