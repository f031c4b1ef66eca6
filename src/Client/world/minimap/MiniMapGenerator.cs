using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>
/// The minimap of a level: a drawing of the ground, a cover over unexplored land, and icons. It is only redrawn after a change.
/// Positions on the map start at the top left, and each side has the length 2,048.
/// </summary>
[ForScripts]
public partial class MiniMapGenerator : IDisposable
{
    const int MapSide = 2048;
    const int WorldUnitsPerTile = 4;

    /// <summary>How often the texture of a ground repeats over 32 tiles.</summary>
    const float SurfacesPer32Tiles = 5;

    /// <summary>The texture width for which <see cref="SurfacesPer32Tiles"/> applies. Wider textures repeat less often.</summary>
    const int DefaultSurfaceWidth = 102;

    static readonly int maskTexture = ShaderValue.Id("_MaskTex");
    static readonly int turn = ShaderValue.Id("_Turn");
    static readonly int surfaces = ShaderValue.Id("_Surfaces");

    /// <summary>The textures by ground. Null for textures that failed to load, so that they aren't requested again.</summary>
    static readonly Dictionary<GROUND, Texture?> groundTexs = [];

    readonly IWorldMap map;
    Texture? land;
    Texture? mask;
    byte[] maskPixels = [];

    /// <summary>For shaders: the rotation that keeps the images on the map upright, until the player turns the camera.</summary>
    Vector4 upright;
    Material? pen;

    public MiniMapGenerator(IWorldMap map)
    {
        this.map = map;
        LoadScale();
        GameEvents.ServerSendSettingData.Add(LoadScale);
        GameEvents.LevelMsg_CameraTargetRotation.Add(OnMinimapRotate);
    }

    /// <summary>The land without the cover.</summary>
    public UITexture MinimapTex { get; } = new(null);

    /// <summary>The number of tiles per side. The map is square, and smaller land is centred.</summary>
    public int Side { get; private set; }

    /// <summary>The size of a tile on the map.</summary>
    public float m_tilehight => Side == 0 ? 1 : (float)MapSide / Side;

    /// <summary>The rotation of the camera and the map, in degrees.</summary>
    public virtual float Rotation => GameApp.Instance.LevelManager?.CameraTargetRotation ?? 0;

    WorldMapGenerator? Grid => map.WorldMapManager.worldGen;

    /// <summary>Draws the map after the land has loaded. All of it is unexplored at first.</summary>
    public virtual void Load()
    {
        if (Grid is not { worldMap.Length: > 0 } grid)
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

    /// <summary>Draws all grounds, from the lowest to the highest.</summary>
    public void PaintAll()
    {
        if (Grid is not { worldMap: { } tiles } grid)
            return;
        var grounds = new HashSet<GROUND>();
        foreach (var tile in tiles)
            grounds.Add(tile.value);
        foreach (int ground in grid.worldConfig.grounds.Keys)
        {
            if (grounds.Contains((GROUND)ground))
                PaintLayer((GROUND)ground);
        }
    }

    /// <summary>Draws one type of ground on top of the map.</summary>
    public virtual void PaintLayer(GROUND ground)
    {
        if (ground == GROUND.WEB || land is not { Alive: true } || SurfaceOf(ground) is not { } surface)
            return;
        FillMapTempMask(ground);
        pen ??= new Material(ShaderConst.Instance.LoadShader("Tovrin/MinimapLand") ?? Shaders.Find("Copy"));
        pen.Values.Set(maskTexture, mask);
        pen.Values.Set(surfaces, Side * SurfacesPer32Tiles / 32 * DefaultSurfaceWidth / surface.Width);
        pen.Values.Set(turn, upright);
        Screen.Gpu.Copy(surface, land, pen);
    }

    /// <summary>Converts a position in the world to one on the map.</summary>
    public Vector2 WorldPos2Mini(Vector3 position) => new Vector2(position.X, -position.Z) / (Math.Max(Side, 1) * WorldUnitsPerTile)
        * MapSide + new Vector2(MapSide / 2);

    /// <param name="position">The x and z of the world.</param>
    public virtual Vector2 WorldPos2Mini(Vector2 position) => WorldPos2Mini(new Vector3(position.X, 0, position.Y));

    /// <summary>Converts a position of the server, in hundredths of a world unit, to one on the map.</summary>
    public virtual Vector2 WorldPos2MiniInt100(GridPoint position) => WorldPos2Mini(new Vector2(position.x, position.y) / 100);

    public Vector3 Mini2WorldPos(Vector2 position)
    {
        var world = (position - new Vector2(MapSide / 2)) / MapSide * (Side * WorldUnitsPerTile);
        return new Vector3(world.X, 0, -world.Y);
    }

    /// <summary>The position of a unit on the map. Zero if it doesn't exist.</summary>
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
            surface = RM.GetInstance().CheckResExists(file.ToLowerInvariant()) ? RM.GetInstance().LoadResource<Texture>(file) : null;
            groundTexs[ground] = surface;
        }
        return surface;
    }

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
