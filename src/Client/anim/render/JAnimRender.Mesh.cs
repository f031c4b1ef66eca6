using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

public sealed partial class JAnimRender
{
    /// <summary>The files count in hundredths of a unit.</summary>
    const float UnitsPerStep = 0.01f;

    static readonly Color defModelColor = Color.White;

    MeshRenderer? meshRenderer;
    bool castsShadow;

    /// <summary>Symbols that are drawn as others, by hash; scripts fill it.</summary>
    public readonly Dictionary<uint, uint> mSymbolsOverride = [];

    /// <summary>Every build of the last mesh had all its textures.</summary>
    public bool mTextureLoaded;

    bool noTextureLoaded = true;

    public Bounds mBoundBox = defaultBounds;

    /// <summary>What the current mesh consists of.</summary>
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

        // With fewer for a moment, whoever carries it would make all his frames anew.
        totalLayers = Math.Max(totalLayers, frame.mUpdateFrameElement.Count + attachLayers);
        bool before = mTextureLoaded;
        mTextureLoaded = frame.finishLoad;

        // Nobody is seen bald or without legs for a moment: what was shown stays until all pictures are there.
        if (!frame.finishLoad && !frame.NoTexture)
            return;
        noTextureLoaded = frame.NoTexture;
        mBoundBox = frame.mBoundBox;
        MeshColorIndex = frame.mMeshColorIndex;
        UpdateMeshData(frame.mMesh);
        TellShown(before);
    }

    /// <summary>The current frame, as another renderer made it already or made now.</summary>
    JAnimCacheFrame UpdateFrameAnimCalc()
    {
        int count = playAnim!.mFrames.Count;
        if (count == 0 || mFrameIdx < 0)
            return new JAnimCacheFrame(null, PlayFaceScaleX, FinalOffset, 0) { finishLoad = true };
        int index = mFrameIdx % count;
        var source = playAnim.mFrames[index];
        var frame = GetCache(cacheKey, animName, index, (int)PlayFace);
        int layers = mAttachSymbols.Count > 0 ? CountAttachedLayers() : 0;
        if (frame?.Fits(source, PlayFaceScaleX, FinalOffset, layers) != true)
        {
            frame = new JAnimCacheFrame(source, PlayFaceScaleX, FinalOffset, layers);
            FindPictures(source, frame.mUpdateFrameElement);
            AddCache(cacheKey, animName, index, frame, (int)PlayFace);
        }
        if (!frame.finishLoad)
        {
            CalculateMesh(frame);
            return frame;
        }
        if (mAttachSymbols.Count > 0)
            PlaceAttachments(frame.mUpdateFrameElement);
        foreach (var entry in frame.mMeshColorIndex)
            entry.Item.UpdateLife();
        return frame;
    }

    /// <summary>Finds what each element looks like: first what is drawn over it, then its own symbol.</summary>
    void FindPictures(JAnimFrame frame, List<JFrameSymbolsRun> found)
    {
        foreach (var element in frame.elements)
        {
            var usual = mBuildSymbolsOverides.GetValueOrDefault(element.mSymbolHash) ?? playBuild!;
            if (mSymbolsOverides.TryGetValue(element.mSymbolHash, out var overrides))
            {
                foreach (var entry in overrides)
                {
                    if (buildsByHash.TryGetValue(entry.BuildHash, out var build))
                        found.Add(FindPicture(element, build, entry.mNewSymbolHash));
                }
            }
            found.Add(FindPicture(element, usual, mSymbolsOverride.GetValueOrDefault(element.mSymbolHash, element.mSymbolHash)));
        }
    }

    JFrameSymbolsRun FindPicture(JAnimElement element, JBuild build, uint symbol)
    {
        if (!mOverSymbolsColorsHash.TryGetValue(symbol, out var color)
            && !mOverSymbolsColorsHash.TryGetValue(element.mSymbolHash, out color))
            color = defModelColor;
        return new JFrameSymbolsRun(element, GetBuildSymbolFrame(build, symbol, element.mFrame), build, color);
    }

    static JBuildFrame? GetBuildSymbolFrame(JBuild build, uint symhash, uint frame)
    {
        foreach (var symbol in build.mBuildSymbols)
        {
            if (symbol.mSymbolName == symhash && frame < symbol.mSymbolFrames.Count)
                return symbol.mSymbolFrames[(int)frame];
        }
        return null;
    }

    bool IsDrawn(in JFrameSymbolsRun run) =>
        run.buildframe is { mVertList.Count: > 0 } && run.mBuild!.mMaterialNames.Count > 0
        && !mSymbolsHideHashSet.Contains(run.animelem.mSymbolHash) && !mHideLayerHashSet.Contains(run.animelem.mFolderHash);

    /// <summary>Makes the frame's mesh from back to front, each picture a little nearer than the one before.</summary>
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
            layer = UpdateAttachSymbol(run.animelem.mSymbolHash, run, layer);
            if (!IsDrawn(run))
                continue;
            drawn++;
            if (JAnimLoader.GetBuildJTexture(run.mBuild!, out var textures, BLoadAsync))
                complete++;
            var item = textures.GetTextureByIdx(run.buildframe!.mSamplerIdx)
                ?? textures.GetTextureByIdx(0) ?? JAnimLoader.TempTexture;
            if (entries.Count == 0 || entries[^1].Item != item || !IsSame(entries[^1].mColor, run.mColor))
            {
                entries.Add(new MeshColorIndex(item, run.mColor, entries.Count));
                mesh.SubMeshes.Add(new SubMesh(mesh.IndexCount, 0));
            }
            bounds = AddPicture(mesh, run, layer--, bounds);
            mesh.SubMeshes[^1] = new SubMesh(mesh.SubMeshes[^1].First, mesh.IndexCount - mesh.SubMeshes[^1].First);
        }
        frame.mMesh = mesh;
        frame.mMeshColorIndex = entries;
        frame.mBoundBox = bounds;
        frame.finishLoad = complete == drawn;
        frame.NoTexture = complete == 0 && drawn > 0;
    }

    Bounds AddPicture(Mesh mesh, in JFrameSymbolsRun run, int layer, Bounds bounds)
    {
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
            var place = PlaceInLayer(element, picture.mVertList[corner], layer);
            bounds = bounds.Include(place);
            return new Vertex(place, picture.mUVList[corner]);
        }
    }

    /// <summary>From a symbol's own space to that of this object, on one of the layers that lie in front of each other.</summary>
    Vector3 PlaceInLayer(JAnimElement element, Vector3 point, int layer)
    {
        var place = element.Place(point);
        float depth = mLayerSpace * (FinalOffset + layer) * 2;
        return new Vector3(place.X * PlayFaceScaleX, -place.Y, depth) * UnitsPerStep;
    }

    static bool IsSame(Color a, Color b) => (a.ToVector() - b.ToVector()).LengthSquared() < 1e-10f;
}
