using System.Runtime.CompilerServices;

namespace Game;

/// <summary>
/// Identifies an appearance by nine hash codes. After each change of the renderer, the matching hash code must be calculated again.
/// </summary>
public sealed class JAnimCacheKey
{
    public const int SUB_HASHCODE_COUNT = 9;
    public const int SymbolOverrides = 0;
    public const int SymbolColors = 1;
    public const int OverrideBuilds = 2;
    public const int HiddenLayers = 3;
    public const int HiddenSymbols = 4;
    public const int BuildName = 5;
    public const int AnimsName = 6;
    public const int LayerSpace = 7;
    public const int Attachments = 8;

    readonly uint[] hashcodes = new uint[SUB_HASHCODE_COUNT];

    /// <summary>Null for a copy in the cache, which never changes.</summary>
    readonly JAnimRender? renderer;

    int hashCode;

    public JAnimCacheKey(JAnimRender renderer)
    {
        this.renderer = renderer;
        CalcHashCodes();
    }

    /// <summary>Creates a copy for the cache, which stays the same when the renderer changes.</summary>
    public JAnimCacheKey(JAnimCacheKey other)
    {
        hashCode = other.hashCode;
        other.hashcodes.CopyTo(hashcodes, 0);
    }

    /// <summary>The name under which the current build is cached. Empty if there is none.</summary>
    public string mBuildName { get; private set; } = "";

    /// <summary>The name under which the current animation file is cached. Empty if there is none.</summary>
    public string mAnimsName { get; private set; } = "";

    public void SetBuild(string name)
    {
        mBuildName = name;
        CalcHashCode(BuildName);
    }

    public void SetAnims(string name)
    {
        mAnimsName = name;
        CalcHashCode(AnimsName);
    }

    public void CalcHashCode(int index)
    {
        UpdateHashCode(index);
        RefreshHashcode();
    }

    public void CalcHashCodes()
    {
        for (int i = 0; i < SUB_HASHCODE_COUNT; i++)
            UpdateHashCode(i);
        RefreshHashcode();
    }

    public override int GetHashCode() => hashCode;

    public override bool Equals(object? other) => other is JAnimCacheKey key && hashcodes.AsSpan().SequenceEqual(key.hashcodes);

    void UpdateHashCode(int index) => hashcodes[index] = Calculate(renderer!, index);

    uint Calculate(JAnimRender renderer, int index) => index switch
    {
        BuildName => UtilHash.Hash(mBuildName),
        AnimsName => UtilHash.Hash(mAnimsName),
        LayerSpace => (uint)(int)(renderer.mLayerSpace * 10000),
        Attachments => HashOfAttachments(renderer),
        _ => renderer.appearance.HashOf(index),
    };

    void RefreshHashcode()
    {
        uint code = 0;
        for (int i = 0; i < SUB_HASHCODE_COUNT; i++)
            code = i == LayerSpace ? code | hashcodes[i] : code * 8 + hashcodes[i];
        hashCode = (int)code;
    }

    static uint HashOfAttachments(JAnimRender renderer)
    {
        uint sum = 0;
        foreach (var (symbol, attached) in renderer.mAttachSymbols)
        {
            sum += symbol * 8;
            foreach (var attachment in attached)
                sum += (uint)RuntimeHelpers.GetHashCode(attachment);
        }
        return sum;
    }
}
