using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Draws one object of the world as a layered animation of symbols. It is given the names of assets, a build to draw with, a
/// bank of animations, and the name of one with a facing; all renderers that look alike share their frames.
/// </summary>
[ForScripts]
public sealed partial class JAnimRender : Component
{
    const string NoBank = "NOBANK";

    /// <summary>What <see cref="mBoundBox"/> is as long as nothing was shown.</summary>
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

    /// <summary>The assets that it was given, in small letters.</summary>
    public List<string> AssetList => assets;

    /// <summary>Loads an asset's animations and build with the next frame.</summary>
    public void AddAssets(string name)
    {
        name = name.ToLowerInvariant();
        if (assets.Contains(name))
            return;
        UtilHash.AddCache(name);
        assets.Add(name);
        assetsToAdd.Add(name);
        namesChanged = true;
        assetsChanged = true;
    }

    /// <summary>What was loaded of it stays.</summary>
    public void RemoveAssets(string name)
    {
        if (assets.Remove(name))
            assetsChanged = true;
    }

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

    /// <param name="name">"NOBANK" lets it choose among the animations of all files.</param>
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

    public void UpdateBank()
    {
        playAnims = null;
        cacheKey.SetAnims("");
        UpdateNameList(isEditor: false);
        LoadAnims("");
        UpdatePlay("");
    }

    /// <summary>Empties it for another use. How it turns, plays and is coloured stays.</summary>
    public void Clear()
    {
        Pause = false;
        WhenRefreshFrame = null;
        RotationY = 0;
        totalLayers = attachLayers = 0;
        attachedSymbolsChanged = false;
        mAttachSymbols.Clear();
        symbolOverrides.Clear();
        ClearAssets();
        if (meshRenderer is { Alive: true })
            meshRenderer.Mesh = null;
        BankName = animName = BuildName = "";
        playAnim = null;
        playAnims = null;
        playBuild = null;
        CancelLoads();
        mTextureLoaded = delayDisable = isAnimReady = isAnimsLoading = hasSendAssetLoading = false;
        noTextureLoaded = true;
        PlayFaceScaleX = 1;
        xrayOn = isGround = false;
        mBoundBox = defaultBounds;
        cacheKey.SetBuild("");
        cacheKey.SetAnims("");
        cacheKey.CalcHashCodes();
        DissolveFactor = 0;
        EnableUpdate();
    }

    /// <summary>Takes back all that colours it as a whole. Its next frame shows it.</summary>
    public void ResetData()
    {
        modelColor = defModelColor;
        shownAddColor = Engine.Graphics.Color.Black;
        dissolvedPart = 0;
        BShowHightLight = false;
        NoLight = false;
    }

    /// <summary>Makes an empty renderer look and play as another one does.</summary>
    public void CopyFrom(JAnimRender other)
    {
        WhenRefreshFrame = other.WhenRefreshFrame;
        RotationY = other.RotationY;
        CopyAssets(other);
        CopyPlay(other);
        CopyAppearance(other);
        isGround = other.isGround;
        xrayOn = other.xrayOn;
        cacheKey.SetBuild(other.cacheKey.mBuildName);
        cacheKey.SetAnims(other.cacheKey.mAnimsName);
        cacheKey.CalcHashCodes();

        // Those of the other one belong to its own object.
        attachedSymbolsChanged = true;
        isOutdated = true;
    }

    /// <summary>For scripts.</summary>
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
