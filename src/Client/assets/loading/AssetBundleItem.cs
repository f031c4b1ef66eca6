using Engine.Assets;

namespace Game;

/// <summary>A loaded bundle.</summary>
public class AssetBundleItem : IReset
{
    public Bundle? assetBundle;

    /// <summary>The loaded assets by name.</summary>
    public readonly Dictionary<string, object> ChacheObjects = [];

    public string AssetBundlePackage = "";

    /// <summary>The number of users. The bundle is unloaded when it reaches 0.</summary>
    public int refCount;

    public virtual void Reset()
    {
        ChacheObjects.Clear();
        assetBundle = null;
        AssetBundlePackage = "";
        refCount = 0;
    }
}
