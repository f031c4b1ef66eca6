using System.Numerics;
using Engine.Graphics;

namespace GKMap;

/// <summary>The file of the settings.</summary>
public sealed class GKMapSettings
{
    public GKMapSettingBase mapSettingBase = new();
}

/// <summary>What makers may set for all maps. Folders count from that of the makers.</summary>
public sealed class GKMapSettingBase
{
    public Color ThemeColor = new(0.18f, 0.44f, 0.57f);
    public Color BaseColor = new(0.15f, 0.15f, 0.15f);
    public Color HighlightColor = new(0.9f, 0.75f, 0.25f);
    public Color FontColor = Color.White;

    /// <summary>How far above the ground modules lie, so that both can be seen.</summary>
    public Vector3 GameObjectOffsetFromGround = new(0, 0.1f, 0);

    /// <summary>Of the objects that the ground consists of.</summary>
    public int TerrainLayer;

    /// <summary>Holds as long as there is no map.</summary>
    public MapConfig DefaultMapConfig = new();
    public DungeonMapConfig DefaultDungeonConfig = new();
    public BigWorldConfig DefaultBigWorldConfig = new();
    public string DefaultBigWorldMapPath = "Data/BigWorld";

    /// <summary>The pictures of tiles, what they are painted with, and what stands in rooms.</summary>
    public string TileSpritePath = "ArtRes/Textures/Tile/Sprite";
    public string TileMaterialPath = "ArtRes/Textures/Tile/Materials";
    public string ResourceRootPath = "Sample/Prefabs";

    /// <summary>The folder with the spreadsheets of the lists.</summary>
    public string ExcelPath = "Excel";

    /// <summary>How many decimals the places of modules have.</summary>
    public int PositionAccuracy = 2;

    // For exporters: they take what is marked for clients and for servers.
    public GKMapExportFormat ClientExportFormat;
    public string ClientExportPath = FileHelper.CLIENT_DATA_PATH;
    public GKMapExportFormat ServerExportFormat;
    public string ServerExportPath = FileHelper.SERVER_DATA_PATH;
    public string ConfigDataExportPath = FileHelper.CONFIG_DATA_PATH;

    /// <summary>For editors: whether templates are saved, too.</summary>
    public bool SavePrefab = true;

    /// <summary>The template of whoever walks through a map that is tried out.</summary>
    public string DefaultPlayerResource = "DefaultRes/player";
    public Vector3 DefaultPlayerScale = Vector3.One;

    /// <summary>From the player to the camera.</summary>
    public Vector3 DefaultCamOffset = new(0, 50, 100);

    /// <summary>Half the height of the picture, in world units.</summary>
    public float DefaultCamSize = 10;

    // Names of text styles, for editors.
    public string TransparencyBtn = "";
    public string WhiteFont = "";
    public string LeftFont = "";
}

public enum GKMapExportFormat
{
    Xml = 0,
    Lua = 1,
}
