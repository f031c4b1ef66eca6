using System.Numerics;
using Engine.Scenes;

namespace Game;

public sealed partial class JAnimRender
{
    /// <summary>Attached objects by the hash of their symbol. Those without a symbol are under 0.</summary>
    internal readonly Dictionary<uint, List<JAnimRenderAttachSymbols>> mAttachSymbols = [];

    bool attachedSymbolsChanged;

    /// <summary>The number of layers that attached renderers used in the latest mesh.</summary>
    int attachLayers;

    /// <summary>
    /// The number of layers, including those of attached renderers. A renderer to which this one is attached reserves as many.
    /// </summary>
    int totalLayers;

    /// <summary>Rotates attached objects without a symbol around the figure, in degrees.</summary>
    public float RotationY;

    /// <summary>Updates the list of attached objects in the next frame.</summary>
    public void AttachSymbolsUpdate() => attachedSymbolsChanged = true;

    /// <summary>Updates the list of attached objects.</summary>
    /// <returns>Whether there are any.</returns>
    public bool UpdateAttachSymbols()
    {
        attachedSymbolsChanged = false;
        mAttachSymbols.Clear();
        var found = GetComponentsInChildren1<JAnimRenderAttachSymbols>();
        foreach (var attachment in found)
        {
            if (!mAttachSymbols.TryGetValue(attachment.mSymbolsHash, out var same))
                mAttachSymbols[attachment.mSymbolsHash] = same = [];
            same.Add(attachment);
            if (attachment.mSymbolsHash == 0)
                PlaceBeside(attachment);
        }
        if (found.Count == 0)
            return false;
        cacheKey.CalcHashCode(JAnimCacheKey.Attachments);
        Invalidate();
        return true;
    }

    /// <summary>Moves the objects that are attached to a symbol.</summary>
    /// <param name="childidx">The next free layer. Layers count down from 0.</param>
    /// <returns>The next free layer after them.</returns>
    public int UpdateAttachSymbol(uint symbolHash, JFrameSymbolsRun rf, int childidx)
    {
        if (!mAttachSymbols.TryGetValue(symbolHash, out var attached))
            return childidx;
        var element = rf.animelem;
        foreach (var attachment in attached)
        {
            if (!attachment.Alive)
                continue;
            var transform = attachment.Transform;
            var offset = attachment.mOffset / UnitsPerHundredth;
            var turn = element.mMatrix.ExtractRotation(PlayFaceScaleX < 0);
            bool fromBehind = PlayFace is ActorFaceEnum.FACING_UP or ActorFaceEnum.FACING_UPRIGHT or ActorFaceEnum.FACING_UPLEFT;
            transform.LocalScale = transform.LocalScale with { X = fromBehind ? -1 : PlayFaceScaleX };
            transform.Rotation = Transform.Rotation * turn;
            transform.LocalPosition = PlaceInLayer(element, offset with { Y = -offset.Y }, childidx)
                + new Vector3(0, 0, attachment.mOffset.Z);
            int layers = attachment.jRender?.totalLayers ?? 0;
            attachLayers += layers;
            childidx -= layers + 1;
        }
        return childidx;
    }

    /// <summary>Rotates a position about an axis through the centre.</summary>
    public static Vector3 RotateRound(Vector3 position, Vector3 center, Vector3 axis, float angle) =>
        Vector3.Transform(position - center, RotateUpdate(axis, angle)) + center;

    public static Quaternion RotateUpdate(Vector3 axis, float angle) =>
        Quaternion.CreateFromAxisAngle(Vector3.Normalize(axis), float.DegreesToRadians(angle));

    /// <summary>Only searches direct children.</summary>
    public List<T> GetComponentsInChildren1<T>() where T : class
    {
        var found = new List<T>();
        if (Object is not { Alive: true })
            return found;
        foreach (var child in Transform.Children)
        {
            if (child.Object.Get<T>() is { } component)
                found.Add(component);
        }
        return found;
    }

    public T? GetComponentInChildren1<T>() where T : class => GetComponentsInChildren1<T>().FirstOrDefault();

    int CountAttachedLayers()
    {
        int layers = 0;
        foreach (var attached in mAttachSymbols.Values)
        {
            foreach (var attachment in attached)
                layers += attachment.jRender?.totalLayers ?? 0;
        }
        return layers;
    }

    void PlaceBeside(JAnimRenderAttachSymbols attachment)
    {
        var position = Transform.Position + attachment.mOffset;
        attachment.Transform.Position = RotateRound(position, Transform.Position, Vector3.UnitY, RotationY);
        attachment.Transform.Rotation = Transform.Rotation;
    }

    /// <summary>Updates the attachments of a reused mesh. For a new mesh, this happens while it is built.</summary>
    void PlaceAttachments(List<JFrameSymbolsRun> runs)
    {
        int layer = 0;
        for (int i = runs.Count - 1; i >= 0; i--)
        {
            layer = UpdateAttachSymbol(runs[i].animelem.mSymbolHash, runs[i], layer);
            if (IsDrawn(runs[i]))
                layer--;
        }
    }
}
