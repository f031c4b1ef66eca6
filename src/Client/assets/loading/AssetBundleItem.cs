using Engine.Assets;

namespace Game;

/// <summary>A bundle in use.</summary>
public class AssetBundleItem : IReset
{
    public Bundle? assetBundle;

    /// <summary>What was loaded from it, by name.</summary>
    public readonly Dictionary<string, object> ChacheObjects = [];

    public string AssetBundlePackage = "";

    /// <summary>Its users.</summary>
    public int refCount;

    public virtual void Reset()
    {
        ChacheObjects.Clear();
        assetBundle = null;
        AssetBundlePackage = "";
        refCount = 0;
    }
}
