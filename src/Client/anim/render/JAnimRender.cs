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

    readonly List<string> mAssetList = [];
    readonly Dictionary<string, JAnimsDesc> mAnimFileDescList = [];
    readonly Dictionary<string, List<JAnimDesc>> mAnimFileIndexList = [];
    readonly HashSet<uint> mBankList = [];
    readonly Dictionary<string, JBuild> mBuildIndexList = [];
    readonly Dictionary<uint, JBuild> mBuildIndexListHash = [];
    readonly JAnimCacheKey mCacheKey;
    JBuild? mPlayBuild;

    public JAnimRender() => mCacheKey = new JAnimCacheKey(this);

    public string BankName { get; private set; } = "";

    public string BuildName { get; private set; } = "";

    /// <summary>The assets that it was given, in small letters.</summary>
    public List<string> AssetList => mAssetList;

    /// <summary>Loads an asset's animations and build with the next frame.</summary>
    public void AddAssets(string name)
    {
        name = name.ToLowerInvariant();
        if (mAssetList.Contains(name))
            return;
        UtilHash.AddCache(name);
        mAssetList.Add(name);
        mAssetListAdd.Add(name);
        mNeedUpdateNameList = true;
        mUpdateAssets = true;
    }

    /// <summary>What was loaded of it stays.</summary>
    public void RemoveAssets(string name)
    {
        if (mAssetList.Remove(name))
            mUpdateAssets = true;
    }

    public bool HasAsset(string name) => mAnimFileDescList.ContainsKey(name);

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
        mPlayBuild = mBuildIndexListHash.GetValueOrDefault(UtilHash.Hash(BuildName));
        mCacheKey.SetBuild(mPlayBuild?.name ?? "");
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
        mPlayAnims = null;
        mCacheKey.SetAnims("");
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
        mAttachSymbolsUpdate = false;
        mAttachSymbols.Clear();
        mSymbolsOveridesList.Clear();
        ClearAssets();
        if (mMr is { Alive: true })
            mMr.Mesh = null;
        BankName = mAnimName = BuildName = "";
        mPlayAnim = null;
        mPlayAnims = null;
        mPlayBuild = null;
        CancelLoads();
        mTextureLoaded = delayDisable = isAnimReady = isAnimsLoading = hasSendAssetLoading = false;
        noTextureLoaded = true;
        PlayFaceScaleX = 1;
        xrayOn = isGround = false;
        mBoundBox = defaultBounds;
        mCacheKey.SetBuild("");
        mCacheKey.SetAnims("");
        mCacheKey.CalcHashCodes();
        DissolveFactor = 0;
        EnableUpdate();
    }

    /// <summary>Takes back all that colours it as a whole. Its next frame shows it.</summary>
    public void ResetData()
    {
        mModelColor = defModelColor;
        mAddColor = Engine.Graphics.Color.Black;
        mDissolveFactor = 0;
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
        mCacheKey.SetBuild(other.mCacheKey.mBuildName);
        mCacheKey.SetAnims(other.mCacheKey.mAnimsName);
        mCacheKey.CalcHashCodes();

        // Those of the other one belong to its own object.
        mAttachSymbolsUpdate = true;
        mInvalidate = true;
    }

    /// <summary>For scripts.</summary>
    public void InitializeSilently() { }

    void ClearAssets()
    {
        mBuildIndexList.Clear();
        mBuildIndexListHash.Clear();
        mAnimFileDescList.Clear();
        foreach (var list in mAnimFileIndexList.Values)
            JAnimLoader.PushAnimDescLst(list);
        mAnimFileIndexList.Clear();
        ClearNameLists();
        mBankList.Clear();
        mAssetList.Clear();
        mAssetListAdd.Clear();
    }

    void CopyAssets(JAnimRender other)
    {
        mBuildIndexList.CopyFrom(other.mBuildIndexList);
        mBuildIndexListHash.CopyFrom(other.mBuildIndexListHash);
        mAnimFileDescList.CopyFrom(other.mAnimFileDescList);
        mAnimFileIndexList.CopyFrom(other.mAnimFileIndexList);
        mBankList.CopyFrom(other.mBankList);
        mAssetList.CopyFrom(other.mAssetList);
        mNeedUpdateNameList = true;
        BankName = other.BankName;
        BuildName = other.BuildName;
        mPlayBuild = other.mPlayBuild;
    }
}
