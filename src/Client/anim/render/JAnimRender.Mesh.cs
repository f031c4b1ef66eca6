/*
 * Turns the current animation frame into a mesh of textured quads and passes it to the renderer.
 * DoUpdate calls UpdateFrameAnim when the figure is outdated, and UpdateFrameAnimCalc then takes
 * the frame from the cache, or collects its images with FindImages and builds it with
 * CalculateMesh. A cached frame that still lacks textures gets a new mesh at the next update.
 * Lists of images run from front to back while the mesh is built from their end, so both orders
 * must change together.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

public sealed partial class JAnimRender
{
    /// <summary>Positions in files are in hundredths of a unit.</summary>
    const float UnitsPerHundredth = 0.01f;

    /// <summary>Whether the latest mesh had all its textures.</summary>
    public bool mTextureLoaded;

    public Bounds mBoundBox = defaultBounds;

    /// <summary>The parts of the current mesh.</summary>
    public List<MeshColorIndex> MeshColorIndex { get; private set; } = [];

    void UpdateFrameAnim()
    {
        if (Object is not { Alive: true } || playAnim == null)
            return;
        if (playBuild == null)
            UpdateBuild();
        if (playBuild == null)
            return;
        attachLayers = 0;
        var frame = UpdateFrameAnimCalc();

        // Never decreases: whenever it changed, the parent would have to create all its frames again.
        totalLayers = Math.Max(totalLayers, frame.mUpdateFrameElement.Count + attachLayers);
        // Read before it is overwritten, so that ReportShown can tell when the textures have just
        // become complete.
        bool hadTextures = mTextureLoaded;
        mTextureLoaded = frame.finishLoad;

        // Show the previous frame until all textures have loaded. Otherwise, parts would be missing for a moment.
        if (!frame.finishLoad && !frame.NoTexture)
            return;
        mBoundBox = frame.mBoundBox;
        MeshColorIndex = frame.mMeshColorIndex;
        UpdateMeshData(frame.mMesh);
        ReportShown(hadTextures, needsPlaceholder: frame.NoTexture);
    }

    /// <summary>Returns the current frame, from the cache if possible.</summary>
    JAnimCacheFrame UpdateFrameAnimCalc()
    {
        int count = playAnim!.mFrames.Count;
        // Nothing has to load here, and finishLoad keeps UpdateLogic from marking the figure as
        // outdated in each frame.
        if (count == 0 || mFrameIdx < 0)
            return new JAnimCacheFrame(source: null, PlayFaceScaleX, FinalOffset, attachedLayers: 0) { finishLoad = true };
        int index = mFrameIdx % count;
        var source = playAnim.mFrames[index];
        var frame = GetCache(cacheKey, animName, index, (int)PlayFace);
        int layers = mAttachSymbols.Count > 0 ? CountAttachedLayers() : 0;
        // Mirroring and offset are part of the vertices, so a cached frame must match them too. A
        // missing frame gives null, which also fails this test.
        if (frame?.Fits(source, PlayFaceScaleX, FinalOffset, layers) != true)
        {
            frame = new JAnimCacheFrame(source, PlayFaceScaleX, FinalOffset, layers);
            FindImages(source, frame.mUpdateFrameElement);
            AddCache(cacheKey, animName, index, frame, (int)PlayFace);
        }
        // True for a new frame, and for a cached one that lacked textures. The latter keeps its
        // list of images, and only its mesh is built again.
        if (!frame.finishLoad)
        {
            CalculateMesh(frame);
            return frame;
        }
        // A finished frame skips CalculateMesh and its calls of UpdateAttachSymbol, so the
        // attachments are handled here.
        if (mAttachSymbols.Count > 0)
            PlaceAttachments(frame.mUpdateFrameElement);
        foreach (var entry in frame.mMeshColorIndex)
            entry.Item.UpdateLife();
        return frame;
    }

    /// <summary>Finds the images of each element, from front to back: first its overrides, then its own image.</summary>
    void FindImages(JAnimFrame frame, List<JFrameSymbolsRun> found)
    {
        foreach (var element in frame.elements)
        {
            // UpdateFrameAnim returns early without a playBuild, so the fallback isn't null.
            var ownBuild = appearance.BuildOf(element.mSymbolHash) ?? playBuild!;
            if (appearance.OverridesOf(element.mSymbolHash) is { } overrides)
            {
                foreach (var entry in overrides)
                {
                    if (buildsByHash.TryGetValue(entry.BuildHash, out var build))
                        found.Add(FindImage(element, build, entry.mNewSymbolHash));
                }
            }
            // Added after its overrides, and so drawn behind them. An element with two overrides
            // gives three entries: first override, second override, own image.
            found.Add(FindImage(element, ownBuild, appearance.ReplacementOf(element.mSymbolHash)));
        }
    }

    JFrameSymbolsRun FindImage(JAnimElement element, JBuild build, uint symbol) => new(
        element, GetBuildSymbolFrame(build, symbol, element.mFrame), build, appearance.ColorOf(symbol, element.mSymbolHash));

    static JBuildFrame? GetBuildSymbolFrame(JBuild build, uint symhash, uint frame)
    {
        foreach (var symbol in build.mBuildSymbols)
        {
            // If a symbol has too few frames, the search goes on, as a later one may have the same
            // hash.
            if (symbol.mSymbolName == symhash && frame < symbol.mSymbolFrames.Count)
                return symbol.mSymbolFrames[(int)frame];
        }
        return null;
    }

    bool IsDrawn(in JFrameSymbolsRun run) =>
        run.buildframe is { mVertList.Count: > 0 } && run.mBuild!.mMaterialNames.Count > 0 && !appearance.Hides(run.animelem);

    /// <summary>Creates the mesh from back to front, with each image in a layer of its own.</summary>
    void CalculateMesh(JAnimCacheFrame frame)
    {
        var mesh = new Mesh(live: true);
        var entries = new List<MeshColorIndex>();
        var bounds = defaultBounds;
        int drawn = 0;
        int complete = 0;
        int layer = 0;
        for (int i = frame.mUpdateFrameElement.Count - 1; i >= 0; i--)
        {
            var run = frame.mUpdateFrameElement[i];
            // Comes before the check below, so that symbols without a visible image can still
            // carry attachments. The returned layer is where the next image goes.
            layer = UpdateAttachSymbol(run.animelem.mSymbolHash, run, layer);
            if (!IsDrawn(run))
                continue;
            drawn++;
            if (JAnimLoader.GetBuildJTexture(run.mBuild!, out var textures, BLoadAsync))
                complete++;
            var item = textures.GetTextureByIdx(run.buildframe!.mSamplerIdx)
                ?? textures.GetTextureByIdx(0) ?? JAnimLoader.TempTexture;
            // Only neighbours with the same texture and colour share a submesh, because merging
            // others would change the drawing order. Textures A, A, B, A in one colour give three
            // submeshes.
            if (entries.Count == 0 || entries[^1].Item != item || !IsSame(entries[^1].mColor, run.mColor))
            {
                entries.Add(new MeshColorIndex(item, run.mColor, entries.Count));
                mesh.SubMeshes.Add(new SubMesh(mesh.IndexCount, 0));
            }
            // Each image further to the front gets a lower layer: 0, -1, -2 and so on, if no
            // attachment changes it.
            bounds = AddImage(mesh, run, layer--, bounds);
            mesh.SubMeshes[^1] = new SubMesh(mesh.SubMeshes[^1].First, mesh.IndexCount - mesh.SubMeshes[^1].First);
        }
        frame.mMesh = mesh;
        frame.mMeshColorIndex = entries;
        frame.mBoundBox = bounds;
        // With 3 of 5 images complete, both flags are false and UpdateFrameAnim keeps the previous
        // mesh. With 0 of 5, NoTexture lets the placeholder be shown. If nothing is drawn, the
        // frame counts as finished.
        frame.finishLoad = complete == drawn;
        frame.NoTexture = complete == 0 && drawn > 0;
    }

    Bounds AddImage(Mesh mesh, in JFrameSymbolsRun run, int layer, Bounds bounds)
    {
        // Corner can't capture an "in" parameter, so it uses these locals. It also widens bounds,
        // which is therefore returned only after all four calls.
        var picture = run.buildframe!;
        var element = run.animelem;
        var bottomLeft = Corner(0);
        var bottomRight = Corner(1);
        var topLeft = Corner(2);
        var topRight = Corner(3);
        mesh.AddQuad(bottomLeft, topLeft, topRight, bottomRight);
        return bounds;

        Vertex Corner(int corner)
        {
            var position = PlaceInLayer(element, picture.mVertList[corner], layer);
            bounds = bounds.Include(position);
            return new Vertex(position, picture.mUVList[corner]);
        }
    }

    /// <summary>Converts a position from a symbol's space to this object's, in one of its layers.</summary>
    Vector3 PlaceInLayer(JAnimElement element, Vector3 point, int layer)
    {
        // The vertical axis is flipped, and facing left mirrors the horizontal one: a transformed
        // point (120, 50) then ends up at (-1.2, -0.5).
        var position = element.TransformPoint(point);
        float depth = mLayerSpace * (FinalOffset + layer) * 2;
        return new Vector3(position.X * PlayFaceScaleX, -position.Y, depth) * UnitsPerHundredth;
    }

    /// <summary>
    /// Compares the squared distance, so colours less than 0.00001 apart count as equal.
    /// </summary>
    static bool IsSame(Color a, Color b) => (a.ToVector() - b.ToVector()).LengthSquared() < 1e-10f;
}
