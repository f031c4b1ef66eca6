using System.Numerics;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>Modules that were placed together. They lie below its object, and count their places from it.</summary>
public sealed class GKMapPreset : Component
{
    /// <summary>Of the file it came from.</summary>
    public string presetName = "";
    public string objName = "";
    public List<int> moduleIds = [];
    public Vector3 position;
    public int roomId = -1;

    /// <summary>Brings the fields that are saved up to date.</summary>
    public void ApplayData()
    {
        var modules = new List<GKMapModuleBase>();
        Object.CollectInChildren(modules, inactiveToo: true);
        (objName, position, moduleIds) = (Object.Name, Transform.Position, modules.ConvertAll(module => module.id));
    }

    /// <summary>Several may come from one file, but no two have the same modules.</summary>
    internal void NameObject()
    {
        ApplayData();
        if (moduleIds.Count > 0)
            Object.Name = $"{presetName}_{moduleIds[0]}";
    }

    /// <summary>Puts the modules back as the file has them. Without a file they stay.</summary>
    public void Revert()
    {
        if (presetName.Length == 0 && Object.Name.Split('_') is [var file, _, ..])
            presetName = file;
        if (GKMapPresetData.Load(presetName) is not { } data)
            return;
        GK.DestroyAllChildren(Transform);
        GKMapManager.Instance.ModuleManager.Fill(this, data);
    }
}
