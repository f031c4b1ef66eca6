using System.Numerics;
using Engine.Graphics;

namespace GKMap;

/// <summary>The format of the settings file.</summary>
public sealed class GKMapSettings
{
    public GKMapSettingBase mapSettingBase = new();
}

/// <summary>The authors' settings for all maps. Paths are relative to the authors' folder.</summary>
public sealed class GKMapSettingBase
{
    public Color ThemeColor = new(0.18f, 0.44f, 0.57f);
    public Color BaseColor = new(0.15f, 0.15f, 0.15f);
    public Color HighlightColor = new(0.9f, 0.75f, 0.25f);
    public Color FontColor = Color.White;

    /// <summary>Lifts modules above the ground so that they stay visible.</summary>
    public Vector3 GameObjectOffsetFromGround = new(0, 0.1f, 0);

    /// <summary>The layer of the ground's objects.</summary>
    public int TerrainLayer;

    /// <summary>Used while there is no map.</summary>
    public MapConfig DefaultMapConfig = new();

    // The initial settings of new maps.
    public DungeonMapConfig DefaultDungeonConfig = new();
    public BigWorldConfig DefaultBigWorldConfig = new();
    public string DefaultBigWorldMapPath = "Data/BigWorld";

    /// <summary>The folders with the images and materials of tiles, and with the objects in rooms.</summary>
    public string TileSpritePath = "ArtRes/Textures/Tile/Sprite";
    public string TileMaterialPath = "ArtRes/Textures/Tile/Materials";
    public string ResourceRootPath = "Sample/Prefabs";

    /// <summary>The folder with the spreadsheets in which authors edit each <see cref="SelectableArray"/>.</summary>
    public string ExcelPath = "Excel";

    /// <summary>The number of decimal places in the positions of modules.</summary>
    public int PositionAccuracy = 2;

    // Settings for exporters. They export the members marked with ExportClient or ExportServer.
    public GKMapExportFormat ClientExportFormat;
    public string ClientExportPath = FileHelper.CLIENT_DATA_PATH;
    public GKMapExportFormat ServerExportFormat;
    public string ServerExportPath = FileHelper.SERVER_DATA_PATH;
    public string ConfigDataExportPath = FileHelper.CONFIG_DATA_PATH;

    /// <summary>For editors: whether to save templates too.</summary>
    public bool SavePrefab = true;

    /// <summary>The template of the player in test runs.</summary>
    public string DefaultPlayerResource = "DefaultRes/player";
    public Vector3 DefaultPlayerScale = Vector3.One;

    /// <summary>The camera's offset from the player.</summary>
    public Vector3 DefaultCamOffset = new(0, 50, 100);

    /// <summary>Half the height of the visible area, in world units.</summary>
    public float DefaultCamSize = 10;

    // The names of text styles, for editors.
    public string TransparencyBtn = "";
    public string WhiteFont = "";
    public string LeftFont = "";
}

public enum GKMapExportFormat
{
    Xml = 0,
    Lua = 1,
}
