using System.Numerics;

namespace Game;

/// <summary>An image of a symbol: a rectangle of a texture, and the positions of its corners.</summary>
public sealed class JBuildFrame : SimplePoolItem
{
    /// <summary>Four corners, or none if the image is empty.</summary>
    public readonly List<Vector3> mVertList = [];

    public readonly List<Vector2> mUVList = [];

    /// <summary>The first of the symbol's image indices that this image covers.</summary>
    public uint mSourceFrameNum;

    /// <summary>How many indices this image covers.</summary>
    public uint mDuration;

    /// <summary>The index of the build's texture, or -1.</summary>
    public int mSamplerIdx;

    /// <summary>The index of the image's first vertex in <see cref="JBuild.mAlphaVerts"/>.</summary>
    public uint mAlphaVBIdx;

    /// <summary>The number of the image's vertices.</summary>
    public uint mAlphaVBCount;

    public static JBuildFrame Create() => new();

    public override void Reset()
    {
        mVertList.Clear();
        mUVList.Clear();
    }

    /// <summary>Calculates the rectangle around the image's vertices.</summary>
    public void MakeQuad(List<JBuildVertex> vertices)
    {
        if (mAlphaVBCount == 0)
            return;
        var first = vertices[(int)mAlphaVBIdx];
        var (left, right, low, high) = (first, first, first, first);
        for (uint i = 1; i < mAlphaVBCount; i++)
        {
            var vertex = vertices[(int)(mAlphaVBIdx + i)];
            left = vertex.u < left.u ? vertex : left;
            right = vertex.u > right.u ? vertex : right;
            low = vertex.v < low.v ? vertex : low;
            high = vertex.v > high.v ? vertex : high;
        }
        Add(left, low);
        Add(right, low);
        Add(left, high);
        Add(right, high);
        mSamplerIdx = first.w >= 0 ? (int)first.w : -1;

        void Add(JBuildVertex horizontal, JBuildVertex vertical)
        {
            mVertList.Add(new Vector3(horizontal.x, vertical.y, first.z));
            mUVList.Add(new Vector2(horizontal.u, vertical.v));
        }
    }
}
