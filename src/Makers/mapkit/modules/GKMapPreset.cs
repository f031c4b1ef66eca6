using System.Numerics;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>
/// Modules that were placed together. Their objects are children of this one, and their positions are relative to it.
/// </summary>
public sealed class GKMapPreset : Component
{
    /// <summary>The name of the preset's file.</summary>
    public string presetName = "";
    public string objName = "";
    public List<int> moduleIds = [];
    public Vector3 position;
    public int roomId = -1;

    /// <summary>Updates the saved fields.</summary>
    public void ApplayData()
    {
        var modules = new List<GKMapModuleBase>();
        Object.CollectInChildren(modules, inactiveToo: true);
        (objName, position, moduleIds) = (Object.Name, Transform.Position, modules.ConvertAll(module => module.id));
    }

    /// <summary>Names the object after the preset and the first module's id, because there can be several copies of a preset.</summary>
    internal void NameObject()
    {
        ApplayData();
        if (moduleIds.Count > 0)
            Object.Name = $"{presetName}_{moduleIds[0]}";
    }

    /// <summary>Replaces the modules by those in the file. Nothing changes without a file.</summary>
    public void Revert()
    {
        if (presetName.Length == 0 && Object.Name.Split('_') is [var file, _, ..])
            presetName = file;
        if (GKMapPresetData.Load(presetName) is not { } data)
            return;
        GK.DestroyAllChildren(Transform);
        GKMapManager.Instance.ModuleManager.AddModules(this, data);
    }
}
