using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>
/// The draw calls of a camera. They are sorted by sorting order, and then from back to front. Members of a sorting group
/// aren't separated.
/// </summary>
sealed class DrawList
{
    readonly Frustum frustum = new();
    readonly List<Renderer> renderersInTree = [];
    Entry[] entries = new Entry[16];
    DrawItem[] items = new DrawItem[16];
    int entryCount;
    int previousEntryCount;
    Vector3 cameraPosition;
    Vector3 forward;
    int itemCount;

    /// <param name="matrix">Transforms from the world to the screen.</param>
    public ReadOnlySpan<DrawItem> Fill(Camera camera, in Matrix4x4 matrix)
    {
        frustum.Set(matrix);
        Begin(camera);
        foreach (var renderer in Renderer.Shown)
        {
            if ((camera.CullingMask & 1 << renderer.Object.Layer) == 0)
                continue;
            if (renderer.Bounds is not { } bounds || frustum.Sees(bounds)
                || renderer.CastsShadow && camera.Shadows?.IncludeShadow(bounds) is { } withShadow
                    && frustum.Sees(withShadow))
                Add(renderer);
        }
        return Finish(camera);
    }

    /// <summary>Collects the renderers of an object and its children, even outside the camera's view.</summary>
    public ReadOnlySpan<DrawItem> Fill(Camera camera, SceneObject root)
    {
        renderersInTree.Clear();
        root.CollectInChildren(renderersInTree);
        Begin(camera);
        foreach (var renderer in renderersInTree)
        {
            if (renderer.Running)
                Add(renderer);
        }
        return Finish(camera);
    }

    void Begin(Camera camera)
    {
        previousEntryCount = entryCount;
        entryCount = 0;
        cameraPosition = camera.Transform.Position;
        forward = camera.Transform.Forward;
    }

    ReadOnlySpan<DrawItem> Finish(Camera camera)
    {
        entries.AsSpan(0, entryCount).Sort();
        int previousItemCount = itemCount;
        itemCount = 0;
        for (int i = 0; i < entryCount; i++)
            Emit(entries[i].Renderer, camera);

        // Remove the remaining entries of the previous frame, so that destroyed objects can be garbage-collected.
        entries.AsSpan(entryCount, Math.Max(previousEntryCount - entryCount, 0)).Clear();
        items.AsSpan(itemCount, Math.Max(previousItemCount - itemCount, 0)).Clear();
        return items.AsSpan(0, itemCount);
    }

    void Add(Renderer renderer)
    {
        if (entryCount == entries.Length)
            Array.Resize(ref entries, entryCount * 2);
        ulong sortKey = GetSortKey(renderer.SortingOrder, renderer);
        var group = renderer.Group;
        entries[entryCount++] = group == null
            ? new Entry(sortKey, renderer.Object.Id, sortKey, renderer)
            : new Entry(GetSortKey(group.SortingOrder, group), group.Object.Id, sortKey, renderer);
    }

    /// <summary>Returns a sort key that consists of the sorting order and the inverted depth.</summary>
    ulong GetSortKey(int order, Component component)
    {
        float depth = Vector3.Dot(component.Transform.Position - cameraPosition, forward);

        // Convert the depth to an integer with the same order. The sign bits are inverted, because unsigned numbers have none.
        uint bits = BitConverter.SingleToUInt32Bits(depth);
        uint ascending = (int)bits < 0 ? ~bits : bits | 1u << 31;
        return (ulong)(uint)(order ^ int.MinValue) << 32 | ~ascending;
    }

    void Emit(Renderer renderer, Camera camera)
    {
        Mesh? mesh;
        Matrix4x4 world;
        try
        {
            mesh = renderer.GetMesh(camera, out world);
        }
        catch (Exception e)
        {
            Log.Error($"{renderer.GetType().Name} of \"{renderer.Object.Name}\" can't be drawn", e);
            return;
        }
        if (mesh == null || mesh.IndexCount == 0)
            return;
        int parts = mesh.SubMeshCount;
        int slots = renderer.SlotCount;

        // Additional slots draw the sub-meshes again before the normal slots. Transparent characters use this to write their
        // depth first.
        for (int slot = parts; slot < slots; slot++)
            Emit(renderer, mesh, slot, slot % parts, world);
        for (int slot = 0; slot < Math.Min(parts, slots); slot++)
            Emit(renderer, mesh, slot, slot, world);
    }

    void Emit(Renderer renderer, Mesh mesh, int slot, int part, in Matrix4x4 world)
    {
        if (renderer.MaterialAt(slot) is not { } material)
            return;
        var range = mesh.SubMeshes.Count == 0 ? new SubMesh(0, mesh.IndexCount) : mesh.SubMeshes[part];
        if (range.Count == 0)
            return;
        if (itemCount == items.Length)
            Array.Resize(ref items, itemCount * 2);
        ref var item = ref items[itemCount++];
        item.Mesh = mesh;
        item.First = range.First;
        item.Count = range.Count;
        item.Material = material;
        item.Values = renderer.ValuesAt(slot);
        item.World = world;
        item.CastsShadow = renderer.CastsShadow && slot == part;
    }

    /// <param name="SortKey">The sort key of the renderer or its group.</param>
    /// <param name="GroupId">The id of the object or group. Keeps groups with the same sort key apart.</param>
    /// <param name="InnerSortKey">The renderer's sort key within its group.</param>
    readonly record struct Entry(ulong SortKey, int GroupId, ulong InnerSortKey, Renderer Renderer) : IComparable<Entry>
    {
        public int CompareTo(Entry other)
        {
            if (SortKey != other.SortKey)
                return SortKey < other.SortKey ? -1 : 1;
            if (GroupId != other.GroupId)
                return GroupId < other.GroupId ? -1 : 1;
            if (InnerSortKey != other.InnerSortKey)
                return InnerSortKey < other.InnerSortKey ? -1 : 1;
            return Renderer.Id.CompareTo(other.Renderer.Id);
        }
    }
}
