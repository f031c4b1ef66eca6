using System.Numerics;
using Engine;
using Engine.Kit;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>The modules of a map: all that lie below its object.</summary>
public sealed class GKMapModuleManager : Component
{
    public static readonly MakersClasses<GKMapModuleBase> kinds = new();

    /// <summary>Grows with each new module.</summary>
    [Saved]
    int _index;

    public string dataName = "";
    public string[] modulesData = [];

    /// <summary>The class of each text in <see cref="modulesData"/>.</summary>
    public string[] modulesTypeData = [];

    readonly SavedParts saved = new();
    DebugLines lines = null!;

    /// <summary>In the order of their objects.</summary>
    public List<GKMapModuleBase> Modules
    {
        get
        {
            var found = new List<GKMapModuleBase>();
            Object.CollectInChildren(found, inactiveToo: true);
            return found;
        }
    }

    /// <summary>All that is saved of the modules.</summary>
    public override string ToString()
    {
        SerializeData();
        return SavedObject.Write(this, indented: false);
    }

    /// <param name="moduleKey">The key of its class.</param>
    /// <param name="pos">On the ground.</param>
    /// <exception cref="KeyNotFoundException">No module has this key.</exception>
    public GKMapModuleBase AddModule(string moduleKey, Vector3 pos)
    {
        var module = kinds.Create(moduleKey);
        module.type = module.GetTypeName();
        PlaceNew(module, pos);
        return module;
    }

    /// <summary>Makes a preset of modules. They stay as they are.</summary>
    public GKMapPresetData MakePreset(string name, string description, IReadOnlyList<GKMapModuleBase> modules)
    {
        foreach (var module in modules)
            module.ApplayData();
        var middle = modules.Aggregate(Vector3.Zero, static (sum, module) => sum + module._position) / Math.Max(modules.Count, 1);
        foreach (var module in modules)
            module._position -= middle;
        var (types, texts) = new SavedParts().Save(modules.Select(module => (module.className, (object)module)));
        foreach (var module in modules)
            module.ApplayData();
        return new GKMapPresetData { name = name, description = description, modulesTypeData = types, modulesData = texts };
    }

    /// <summary>Places the modules of a preset. They get new ids, by which they know each other.</summary>
    /// <param name="pos">On the ground, for the middle of them all.</param>
    public List<GKMapModuleBase> AddPreset(GKMapPresetData data, Vector3 pos)
    {
        var modules = new List<GKMapModuleBase>();
        new SavedParts().Load(data.name, data.modulesTypeData, data.modulesData, kinds.Create, modules.Add);
        var newIds = new Dictionary<int, int>();
        foreach (var module in modules)
        {
            int old = module.id;
            PlaceNew(module, pos + module._position);
            newIds[old] = module.id;
        }
        foreach (var module in modules)
            module.ReplaceModuleIdInProperties(newIds);
        return modules;
    }

    public GKMapModuleBase? GetModule(int id) => Modules.Find(module => module.id == id);

    public void RemoveModule(int id) => GetModule(id)?.Object.DestroyNow();

    /// <summary>Only the modules of this room are there.</summary>
    public void SetRoom(int roomId)
    {
        foreach (var module in Modules)
            module.Object.Active = module.roomId == roomId;
    }

    /// <summary>Brings the fields that are saved up to date.</summary>
    public void SerializeData()
    {
        var modules = Modules;
        var switched = modules.OfType<SwitchedModule>().ToList();
        foreach (var module in modules)
            module.ApplayData();
        switched.ForEach(static module => module.SwapChoice());
        (modulesTypeData, modulesData) = saved.Save(modules.Select(module => (module.className, (object)module)));
        switched.ForEach(static module => module.SwapChoice());
    }

    /// <summary>Puts the saved modules in place of those that are there.</summary>
    public void DeserializeData()
    {
        var read = new OrderedDictionary<int, GKMapModuleBase>();
        saved.Load(dataName, modulesTypeData, modulesData, kinds.Create, module => read.Add(module.id, module));
        GK.DestroyAllChildren(Transform);
        foreach (var module in read.Values)
            Place(module);
    }

    protected override void OnWake() => lines = Object.GetOrAdd<DebugLines>();

    /// <summary>Makers see where modules lie, and how far they reach.</summary>
    protected override void OnLateFrame()
    {
        if (!EditorState.IsEditor)
            return;
        foreach (var module in Modules.Where(module => module.Running))
            lines.Add(module.Transform.Position, module.Reach, KitColors.Ember);
    }

    void PlaceNew(GKMapModuleBase module, Vector3 pos)
    {
        module.id = NewId(module.type);
        module.roomId = GKMapManager.Instance.CurMap?.CurRoomId ?? 0;
        module._position = pos;
        Place(module);
    }

    void Place(GKMapModuleBase module)
    {
        module.className = MakersClasses.KeyOf(module.GetType());
        new SceneObject($"{module.type}_{module.id}", Transform).Add(module);
        module.Validate();
    }

    int NewId(string type)
    {
        // Saved ids must stay what they are, so the text's own hash won't do: it changes with each run.
        int kind = type.Aggregate(0, static (hash, letter) => unchecked(hash * 31 + letter));
        int id;
        do
            id = unchecked(kind * 10000 + ++_index);
        while (GetModule(id) != null);
        return id;
    }
}
