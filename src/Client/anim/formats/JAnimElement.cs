using System.Numerics;

namespace Game;

/// <summary>A symbol in its place: x' = a x + c y + tx and y' = b x + d y + ty, with y growing downwards.</summary>
public sealed class JAnimElement : SimplePoolItem
{
    public float a;
    public float b;
    public float c;
    public float d;
    public float tx;
    public float ty;
    public uint mSymbolHash;

    /// <summary>Hash of the layer, by which symbols are hidden together.</summary>
    public uint mFolderHash;

    /// <summary>Which of the symbol's pictures is shown.</summary>
    public uint mFrame;

    /// <summary>The same for columns: it is multiplied with points on its right.</summary>
    public Matrix4x4 mMatrix => new(a, c, 0, tx, b, d, 0, ty, 0, 0, 1, 0, 0, 0, 0, 1);

    public Vector3 Place(Vector3 point) => new(a * point.X + c * point.Y + tx, b * point.X + d * point.Y + ty, point.Z);
}
