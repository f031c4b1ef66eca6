using System.Text;
using System.Text.Json;
using Engine;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>Finds what the map tool keeps in the scene, or makes it.</summary>
public sealed class GKMapManager
{
    const string MAP_ROOT_OBJ_NAME = "MapRoot";
    const string MODULE_ROOT_OBJ_NAME = "ModuleRoot";
    const string RESOURCE_ROOT_OBJ_NAME = "ResourceRoot";
    const string SettingsPath = "Settings/GKMapSettings.json";

    GKMapSettingBase? _settings;
    GKMapMapBase? _curMap;
    SceneObject? _mapObj;
    GKMapModuleManager? _moduleManager;
    GKMapResourceManager? _resourceManager;

    /// <summary>Something that only servers could do has been called up on the map that is tried out.</summary>
    public event Action<string>? Told;

    public static GKMapManager Instance => Singletons.Get<GKMapManager>();

    /// <summary>As they come with a new record, where makers have set no others.</summary>
    public GKMapSettingBase Settings => _settings ??= LoadSettings();

    /// <summary>All layers but that of the ground, a bit for each.</summary>
    public int TerrainLayerMask => ~(1 << Settings.TerrainLayer);

    /// <summary>A map that is found in the scene gets its data back first.</summary>
    public GKMapMapBase? CurMap
    {
        get
        {
            if (_curMap is { Alive: true })
                return _curMap;
            _curMap = MapObj.Get<GKMapMapBase>();
            _curMap?.DeserializeData();
            return _curMap;
        }
        set => _curMap = value;
    }

    public SceneObject MapObj
    {
        get
        {
            if (_mapObj is { Alive: true })
                return _mapObj;
            _mapObj = FindOrMake(MAP_ROOT_OBJ_NAME);
            _mapObj.GetOrAdd<GKMapManagerRuntime>();
            return _mapObj;
        }
    }

    public GKMapModuleManager ModuleManager => _moduleManager is { Alive: true }
        ? _moduleManager
        : _moduleManager = FindOrMake(MODULE_ROOT_OBJ_NAME).GetOrAdd<GKMapModuleManager>();

    public GKMapResourceManager ResourceManager => _resourceManager is { Alive: true }
        ? _resourceManager
        : _resourceManager = FindOrMake(RESOURCE_ROOT_OBJ_NAME).GetOrAdd<GKMapResourceManager>();

    /// <summary>Takes the map and its modules out of the scene.</summary>
    public void RestoreScene()
    {
        MapObj.DestroyNow();
        ModuleManager.Object.DestroyNow();
    }

    /// <summary>Shows the map as it was last saved.</summary>
    public void ApplyData()
    {
        CurMap?.DeserializeData();
        CurMap?.ShowMap();
    }

    public void Tell(string what) => Told?.Invoke(what);

    static SceneObject FindOrMake(string name) => World.Find(name) ?? new SceneObject(name);

    static GKMapSettingBase LoadSettings()
    {
        var settings = new GKMapSettings();
        try
        {
            if (FileHelper.Read(SettingsPath) is { } file)
            {
                string text = Encoding.UTF8.GetString(file);
                SavedObject.Read(text, settings);

                // In earlier files they stand by themselves.
                SavedObject.Read(text, settings.mapSettingBase);
            }
        }
        catch (Exception e) when (e is JsonException or IOException or UnauthorizedAccessException)
        {
            Log.Error($"The settings \"{SettingsPath}\" can't be loaded", e);
        }
        return settings.mapSettingBase;
    }
}
