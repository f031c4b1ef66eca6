using System.Numerics;

namespace Game;

/// <summary>A symbol and its transformation: x' = a x + c y + tx and y' = b x + d y + ty, with y pointing down.</summary>
public sealed class JAnimElement : SimplePoolItem
{
    public float a;
    public float b;
    public float c;
    public float d;
    public float tx;
    public float ty;
    public uint mSymbolHash;

    /// <summary>The hash of the layer. All symbols of a layer can be hidden together.</summary>
    public uint mFolderHash;

    /// <summary>The index of the symbol's image.</summary>
    public uint mFrame;

    /// <summary>The same transformation as a matrix for column vectors.</summary>
    public Matrix4x4 mMatrix => new(a, c, 0, tx, b, d, 0, ty, 0, 0, 1, 0, 0, 0, 0, 1);

    public Vector3 TransformPoint(Vector3 point) => new(a * point.X + c * point.Y + tx, b * point.X + d * point.Y + ty, point.Z);
}
