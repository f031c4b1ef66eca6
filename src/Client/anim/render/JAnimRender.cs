using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Draws an animated figure that consists of symbols in layers. Callers set the assets to load, a build (the images), a bank (a group
/// of animations), the name of the animation, and the facing. Renderers with the same appearance share their frames.
/// </summary>
[ForScripts]
public sealed partial class JAnimRender : Component
{
    const string NoBank = "NOBANK";

    /// <summary>The value of <see cref="mBoundBox"/> until something is shown.</summary>
    public static readonly Bounds defaultBounds = new(Vector3.Zero, Vector3.Zero);

    readonly List<string> assets = [];
    readonly Dictionary<string, JAnimsDesc> animFiles = [];
    readonly Dictionary<string, List<JAnimDesc>> animFilesByName = [];
    readonly HashSet<uint> banks = [];
    readonly Dictionary<string, JBuild> builds = [];
    readonly Dictionary<uint, JBuild> buildsByHash = [];
    readonly JAnimCacheKey cacheKey;
    JBuild? playBuild;

    public JAnimRender() => cacheKey = new JAnimCacheKey(this);

    public string BankName { get; private set; } = "";

    public string BuildName { get; private set; } = "";

    /// <summary>The names of the assets, in lower case.</summary>
    public List<string> AssetList => assets;

    /// <summary>Loads the animations and the build of an asset in the next frame.</summary>
    public void AddAssets(string name)
    {
        name = name.ToLowerInvariant();
        if (assets.Contains(name))
            return;
        UtilHash.AddCache(name);
        assets.Add(name);
        assetsToAdd.Add(name);
        namesChanged = true;
        EnableUpdate();
    }

    /// <summary>Removes the name of an asset. What has already loaded stays available.</summary>
    public void RemoveAssets(string name) => assets.Remove(name);

    public bool HasAsset(string name) => animFiles.ContainsKey(name);

    public void SetBuild(string name)
    {
        if (name.Length == 0 || name == BuildName)
            return;
        BuildName = name;
        AddAssets(name);
        UpdateBuild();
        Invalidate();
    }

    public void OverrideBuildWithString(string name) => SetBuild(name);

    public void UpdateBuild()
    {
        if (BuildName.Length == 0)
            return;
        playBuild = buildsByHash.GetValueOrDefault(UtilHash.Hash(BuildName));
        cacheKey.SetBuild(playBuild?.name ?? "");
    }

    /// <param name="name">The group of animations to choose from; "NOBANK" to use animations of all banks.</param>
    public void SetBank(string name)
    {
        if (name == NoBank)
            BankName = "";
        else if (name.Length > 0 && name != BankName)
        {
            BankName = name;
            UpdateBank();
            Invalidate();
        }
    }

    /// <summary>Chooses the animation again, because another file may fit better.</summary>
    public void UpdateBank()
    {
        ForgetAnims();
        namesChanged = true;
        UpdateNameList(isEditor: false);
        UpdatePlay();
    }

    /// <summary>Prepares the renderer for another figure. Keeps the facing, loop, colours, hidden parts and overriding builds.</summary>
    public void Clear()
    {
        Pause = false;
        WhenRefreshFrame = null;
        RotationY = 0;
        totalLayers = attachLayers = 0;
        attachedSymbolsChanged = false;
        mAttachSymbols.Clear();
        ClearSymbolOverride();
        mSymbolsOverride.Clear();
        ClearAssets();
        if (meshRenderer is { Alive: true })
            meshRenderer.Mesh = null;
        BankName = animName = BuildName = "";
        playBuild = null;
        ForgetAnims();
        CancelLoads();
        mTextureLoaded = delayDisable = wasComplete = hasPlaceholder = playAnyAnimation = false;
        PlayFaceScaleX = 1;
        xrayOn = isGround = false;
        mBoundBox = defaultBounds;
        cacheKey.SetBuild("");
        cacheKey.CalcHashCodes();
        DissolveFactor = 0;
        EnableUpdate();
    }

    /// <summary>Resets the colours of the whole figure. The change is visible in the next frame.</summary>
    public void ResetData() => materials.ResetColors();

    /// <summary>Copies the appearance and animation of another renderer to this empty one.</summary>
    public void CopyFrom(JAnimRender other)
    {
        WhenRefreshFrame = other.WhenRefreshFrame;
        RotationY = other.RotationY;
        CopyAssets(other);
        CopyPlay(other);
        CopyAppearance(other);
        cacheKey.SetBuild(other.cacheKey.mBuildName);
        cacheKey.SetAnims(other.cacheKey.mAnimsName);
        cacheKey.CalcHashCodes();

        // Attached objects aren't copied. The next frame looks for those of this figure.
        attachedSymbolsChanged = true;
        isOutdated = true;
    }

    /// <summary>Does nothing, unless scripts replace it.</summary>
    public void InitializeSilently() { }

    void ClearAssets()
    {
        builds.Clear();
        buildsByHash.Clear();
        animFiles.Clear();
        foreach (var list in animFilesByName.Values)
            JAnimLoader.PushAnimDescLst(list);
        animFilesByName.Clear();
        ClearNameLists();
        banks.Clear();
        assets.Clear();
        assetsToAdd.Clear();
    }

    void CopyAssets(JAnimRender other)
    {
        builds.CopyFrom(other.builds);
        buildsByHash.CopyFrom(other.buildsByHash);
        animFiles.CopyFrom(other.animFiles);
        animFilesByName.CopyFrom(other.animFilesByName);
        banks.CopyFrom(other.banks);
        assets.CopyFrom(other.assets);
        namesChanged = true;
        BankName = other.BankName;
        BuildName = other.BuildName;
        playBuild = other.playBuild;
    }
}
