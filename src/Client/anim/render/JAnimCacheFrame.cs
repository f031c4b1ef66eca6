using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// One frame as it is drawn, shared by all renderers that look the same. Once shown its mesh and colours don't change; a
/// better version, when textures have arrived, takes their place.
/// </summary>
public sealed class JAnimCacheFrame(JAnimFrame? source, float faceScaleX, int finalOffset, int attachedLayers)
{
    /// <summary>What the mesh was made from.</summary>
    public readonly List<JFrameSymbolsRun> mUpdateFrameElement = [];

    public Mesh mMesh = new(live: true);
    public List<MeshColorIndex> mMeshColorIndex = [];
    public Bounds mBoundBox;

    /// <summary>Every texture was there.</summary>
    public bool finishLoad;

    /// <summary>Not one texture was there.</summary>
    public bool NoTexture;

    /// <summary>Compares what shapes the mesh but is no part of the key.</summary>
    /// <param name="layers">What hangs on symbols fills so many between its own.</param>
    public bool Fits(JAnimFrame wanted, float scaleX, int offset, int layers) =>
        source == wanted && faceScaleX == scaleX && finalOffset == offset && attachedLayers == layers;
}
