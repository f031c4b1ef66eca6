using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// A frame that is ready to draw, shared by all renderers with the same appearance. Once it was shown, its mesh and
/// colours are never modified, only replaced by new ones when more textures have loaded.
/// </summary>
public sealed class JAnimCacheFrame(JAnimFrame? source, float faceScaleX, int finalOffset, int attachedLayers)
{
    /// <summary>The elements and images that the mesh consists of.</summary>
    public readonly List<JFrameSymbolsRun> mUpdateFrameElement = [];

    public Mesh mMesh = new(live: true);
    public List<MeshColorIndex> mMeshColorIndex = [];
    public Bounds mBoundBox;

    /// <summary>Whether all textures have loaded.</summary>
    public bool finishLoad;

    /// <summary>Whether none of the textures has loaded.</summary>
    public bool NoTexture;

    /// <summary>Compares what influences the mesh but isn't part of <see cref="JAnimCacheKey"/>.</summary>
    /// <param name="layers">The number of layers of attached renderers, which lie between this renderer's own layers.</param>
    public bool Fits(JAnimFrame wanted, float scaleX, int offset, int layers) =>
        source == wanted && faceScaleX == scaleX && finalOffset == offset && attachedLayers == layers;
}
