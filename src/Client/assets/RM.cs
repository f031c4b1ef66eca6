/*
 * Connects the general asset module to the engine. The overrides plug in the game's bundle loader
 * and a mapping check while the base constructor runs; Setup then registers component types, loads
 * the mapping through the base and points the engine's scene and shader lookups at the game's
 * assets. Loads by key pass straight to the inherited methods, whereas scenes are found by name
 * through FindScene.
 */
using System.Numerics;
using Engine.Assets;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Loads the game's assets.</summary>
[ForScripts]
public class RM : ResModule<RM>
{
    const string SceneFolder = "scenes/";
    const string SceneEnding = ".scene";

    public override void SetDebugTool()
    {
        // The base call creates ProfileTool, so it must come before the checker is added.
        base.SetDebugTool();
        ProfileTool.AddChecker(new DataMappingChecker());
    }

    public override void SetAssetbundleLoader() => DefaultAbLoader = new V2AssetbundleLoader().SetResModule(this);

    public override void Setup(Component host)
    {
        foreach (var library in GameLibraries.All)
            ComponentTypes.Add(library, nameof(Game));
        base.Setup(host);
        SceneLoader.FindContent = FindScene;
        Shaders.FindElsewhere = ShaderConst.LoadOwn;
    }

    public virtual bool CheckResExists(string key) => IsMapped(key);

    public bool LoadResourceObjectAsync(string key, Action<object?>? callback, int priority, int refCount) =>
        LoadResourceAsync(key, callback, priority, refCount);

    /// <summary>The callback also gets the UI object that will show the asset, and the two vectors.</summary>
    public bool LoadResourceObjectAsync(
        string key, Action<object?, object, Vector3, Vector3>? callback, object graph, Vector3 first, Vector3 second,
        int priority, int refCount) =>
        LoadResourceAsync(key, callback, graph, first, second, priority, refCount);

    public bool LoadRoleResourceAsync(string key, Action<object?, ulong>? callback, ulong userID, int priority, int refCount) =>
        LoadResourceAsync(key, callback, userID, priority, refCount);

    /// <summary>Finds a scene by its name, without its folder.</summary>
    Loading<object>? FindScene(string name)
    {
        // The name "Town" gives the key "scenes/town.scene".
        string key = SceneFolder + name.ToLowerInvariant() + SceneEnding;
        // Checked first because FindResourceItem logs an error for an unknown key.
        if (!IsMapped(key))
            return null;
        var entry = FindResourceItem(key)!;
        // The cast means that a loader set in SetAssetbundleLoader must be an AssetbundleLoader.
        return ((AssetbundleLoader)DefaultAbLoader).LoadAssetBundleItem(entry, refCount: 1)?.assetBundle!.LoadAsync(entry.AssetName);
    }
}
