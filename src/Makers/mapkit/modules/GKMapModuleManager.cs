using System.Numerics;
using System.Text.Json;
using Engine;
using Engine.Kit;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>The modules of a map. Their objects are below this one.</summary>
public sealed class GKMapModuleManager : Component
{
    public static readonly PluginClasses<GKMapModuleBase> kinds = new();

    /// <summary>The number of modules created so far.</summary>
    [Saved]
    int _index;

    public string dataName = "";
    public string[] modulesData = [];

    /// <summary>The classes of the modules in <see cref="modulesData"/>.</summary>
    public string[] modulesTypeData = [];

    /// <summary>The saved presets, one JSON text each.</summary>
    public string[] presetData = [];

    readonly SavedParts saved = new();
    DebugLines lines = null!;

    /// <summary>In the order of their objects.</summary>
    [ExportClient, ExportServer]
    public List<GKMapModuleBase> Modules
    {
        get
        {
            var found = new List<GKMapModuleBase>();
            Object.CollectInChildren(found, inactiveToo: true);
            return found;
        }
    }

    public List<GKMapPreset> Presets
    {
        get
        {
            var found = new List<GKMapPreset>();
            Object.CollectInChildren(found, inactiveToo: true);
            return found;
        }
    }

    /// <summary>Returns all saved fields as JSON.</summary>
    public override string ToString()
    {
        SerializeData();
        return SavedObject.Write(this, indented: false);
    }

    /// <param name="moduleKey">The key of the module's class.</param>
    /// <param name="pos">On the ground.</param>
    /// <exception cref="KeyNotFoundException">No class has this key.</exception>
    public GKMapModuleBase AddModule(string moduleKey, Vector3 pos)
    {
        var module = kinds.Create(moduleKey);
        module.type = module.GetTypeName();
        PlaceNew(module, pos, Transform);
        return module;
    }

    /// <summary>Creates a preset from modules that are already on the map, and groups them as the first copy of the preset.</summary>
    public GKMapPresetData MakePreset(string name, string description, IReadOnlyList<GKMapModuleBase> modules)
    {
        var middle = modules.Aggregate(Vector3.Zero, static (sum, module) => sum + module.Transform.Position) / Math.Max(modules.Count, 1);
        var preset = NewPreset(name, middle - GKMapManager.Instance.Settings.GameObjectOffsetFromGround);
        foreach (var module in modules)
        {
            module.Transform.SetParent(preset.Transform);
            module.ApplayData();
        }
        preset.NameObject();

        // Reverting a preset that has lost its modules to this one would create them a second time.
        foreach (var emptied in Presets.Where(static other => other.Transform.Children.Count == 0))
            emptied.Object.DestroyNow();
        var (types, texts) = Save(new SavedParts(), modules);
        return new GKMapPresetData { name = name, description = description, modulesTypeData = types, modulesData = texts };
    }

    /// <summary>Places a copy of a preset. Its modules get new ids, and references between them are updated.</summary>
    /// <param name="pos">The centre of the modules, on the ground.</param>
    public List<GKMapModuleBase> AddPreset(GKMapPresetData data, Vector3 pos)
    {
        var preset = NewPreset(data.name, pos);
        var modules = AddModules(preset, data);
        preset.NameObject();
        return modules;
    }

    /// <summary>Creates the modules of a preset below its object.</summary>
    internal List<GKMapModuleBase> AddModules(GKMapPreset preset, GKMapPresetData data)
    {
        var modules = new List<GKMapModuleBase>();
        new SavedParts().Load(data.name, data.modulesTypeData, data.modulesData, kinds.Create, modules.Add);
        var newIds = new Dictionary<int, int>();
        foreach (var module in modules)
        {
            int old = module.id;
            PlaceNew(module, module._position, preset.Transform);
            module.roomId = preset.roomId;
            newIds[old] = module.id;
        }
        foreach (var module in modules)
            module.ReplaceModuleIdInProperties(newIds);
        return modules;
    }

    /// <summary>Creates the saved presets again, and moves their modules below them. Presets without modules are skipped.</summary>
    public void RestorePresets(string[] presetData)
    {
        foreach (string text in presetData)
        {
            var preset = new GKMapPreset();
            try
            {
                SavedObject.Read(text, preset);
            }
            catch (JsonException e)
            {
                Log.Error($"\"{dataName}\" has a damaged preset, so its modules aren't grouped", e);
                continue;
            }
            var modules = preset.moduleIds.Select(GetModule).OfType<GKMapModuleBase>().ToList();
            if (modules.Count == 0)
                continue;
            new SceneObject(preset.objName, Transform).Add(preset);
            preset.Transform.Position = preset.position;
            foreach (var module in modules)
                module.Transform.SetParent(preset.Transform, keepWorldPlace: false);
        }
    }

    public GKMapModuleBase? GetModule(int id) => Modules.Find(module => module.id == id);

    public void RemoveModule(int id) => GetModule(id)?.Object.DestroyNow();

    /// <summary>Activates only the modules of a room.</summary>
    public void SetRoom(int roomId)
    {
        foreach (var module in Modules)
            module.Object.Active = module.roomId == roomId;
    }

    /// <summary>Updates the saved fields.</summary>
    public void SerializeData()
    {
        var modules = Modules;
        foreach (var module in modules)
            module.ApplayData();
        var presets = Presets;
        presets.ForEach(static preset => preset.ApplayData());
        presetData = [.. presets.Where(preset => preset.moduleIds.Count > 0).Select(preset => SavedObject.Write(preset))];
        (modulesTypeData, modulesData) = Save(saved, modules);
    }

    /// <summary>Replaces all modules by the saved ones.</summary>
    public void DeserializeData()
    {
        var read = new OrderedDictionary<int, GKMapModuleBase>();
        saved.Load(dataName, modulesTypeData, modulesData, kinds.Create, module => read.Add(module.id, module));
        GK.DestroyAllChildren(Transform);
        foreach (var module in read.Values)
            Place(module, Transform);
        RestorePresets(presetData);
    }

    protected override void OnWake() => lines = Object.GetOrAdd<DebugLines>();

    /// <summary>Shows authors the position and radius of each module.</summary>
    protected override void OnLateFrame()
    {
        if (!EditorState.IsEditor)
            return;
        foreach (var module in Modules.Where(module => module.Running))
            lines.Add(module.Transform.Position, module.Radius, KitColors.Ember);
    }

    static int CurRoomId => GKMapManager.Instance.CurMap?.CurRoomId ?? 0;

    GKMapPreset NewPreset(string name, Vector3 pos)
    {
        var preset = new SceneObject(name, Transform).Add<GKMapPreset>();
        preset.Transform.Position = pos;
        (preset.presetName, preset.roomId) = (name, CurRoomId);
        return preset;
    }

    void PlaceNew(GKMapModuleBase module, Vector3 pos, Transform parent)
    {
        module.id = NewId(module.type);
        module.roomId = CurRoomId;
        module._position = pos;
        Place(module, parent);
    }

    static void Place(GKMapModuleBase module, Transform parent)
    {
        module.className = PluginClasses.KeyOf(module.GetType());
        var template = FileHelper.GetModulePrefab(kinds.GetAttribute<PrefabAttribute>(module.className)?.prefabPath ?? "")
            ?? FileHelper.GetModulePrefab("DefaultModule");
        var instance = template?.Instantiate(parent) ?? new SceneObject("", parent);
        instance.Name = $"{module.type}_{module.id}";
        instance.Add(module);
        module.Validate();
    }

    /// <summary>Saves what authors have set, without the changes that events made during a test run.</summary>
    static (string[] Types, string[] Texts) Save(SavedParts parts, IReadOnlyList<GKMapModuleBase> modules)
    {
        var switched = modules.OfType<SwitchedModule>().ToList();
        switched.ForEach(static module => module.SwapActive());
        var texts = parts.Save(modules.Select(module => (module.className, (object)module)));
        switched.ForEach(static module => module.SwapActive());
        return texts;
    }

    int NewId(string type)
    {
        // string.GetHashCode returns another value in each run, but saved ids must stay the same.
        int kind = type.Aggregate(0, static (hash, letter) => unchecked(hash * 31 + letter));
        int id;
        do
            id = unchecked(kind * 10000 + ++_index);
        while (GetModule(id) != null);
        return id;
    }
}
