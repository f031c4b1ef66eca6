using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// One frame as it is drawn, shared by all renderers that look the same. Once shown its mesh and colours don't change; a
/// better version, when textures have arrived, takes their place.
/// </summary>
public sealed class JAnimCacheFrame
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

    // They shape the mesh but are no part of the key.
    public float FaceScaleX;
    public int FinalOffset;
}
