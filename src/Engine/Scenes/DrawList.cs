using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>
/// What one camera draws, in its order: by sorting order, then from far to near along the camera's forward axis, then by
/// the renderers' slots. Those of a sorting group stay together.
/// </summary>
sealed class DrawList
{
    readonly Frustum frustum = new();
    readonly List<Renderer> below = [];
    Entry[] entries = new Entry[16];
    DrawItem[] items = new DrawItem[16];
    int entryCount;
    int entriesBefore;
    Vector3 eye;
    Vector3 forward;
    int itemCount;

    /// <param name="matrix">From the world to the screen.</param>
    public ReadOnlySpan<DrawItem> Fill(Camera camera, in Matrix4x4 matrix)
    {
        frustum.Set(matrix);
        Begin(camera);
        foreach (var renderer in Renderer.Shown)
        {
            if ((camera.CullingMask & 1 << renderer.Object.Layer) == 0)
                continue;
            if (renderer.Bounds is not { } bounds || frustum.Sees(bounds)
                || renderer.CastsShadow && camera.Shadows?.Reach(bounds) is { } reach && frustum.Sees(reach))
                Add(renderer);
        }
        return Finish(camera);
    }

    /// <summary>All renderers of one object and below it, wherever they are.</summary>
    public ReadOnlySpan<DrawItem> Fill(Camera camera, SceneObject root)
    {
        below.Clear();
        root.CollectInChildren(below);
        Begin(camera);
        foreach (var renderer in below)
        {
            if (renderer.Running)
                Add(renderer);
        }
        return Finish(camera);
    }

    void Begin(Camera camera)
    {
        entriesBefore = entryCount;
        entryCount = 0;
        eye = camera.Transform.Position;
        forward = camera.Transform.Forward;
    }

    ReadOnlySpan<DrawItem> Finish(Camera camera)
    {
        entries.AsSpan(0, entryCount).Sort();
        int itemsBefore = itemCount;
        itemCount = 0;
        for (int i = 0; i < entryCount; i++)
            Emit(entries[i].Renderer, camera);

        // What is left of a fuller picture would keep destroyed objects in memory.
        entries.AsSpan(entryCount, Math.Max(entriesBefore - entryCount, 0)).Clear();
        items.AsSpan(itemCount, Math.Max(itemsBefore - itemCount, 0)).Clear();
        return items.AsSpan(0, itemCount);
    }

    void Add(Renderer renderer)
    {
        if (entryCount == entries.Length)
            Array.Resize(ref entries, entryCount * 2);
        ulong place = Place(renderer.SortingOrder, renderer);
        var group = renderer.Group;
        entries[entryCount++] = group == null
            ? new Entry(place, renderer.Object.Id, place, renderer)
            : new Entry(Place(group.SortingOrder, group), group.Object.Id, place, renderer);
    }

    /// <summary>A number that grows with the sorting order, and within one from far to near.</summary>
    ulong Place(int order, Component component)
    {
        float depth = Vector3.Dot(component.Transform.Position - eye, forward);
        uint bits = BitConverter.SingleToUInt32Bits(depth);
        uint rising = (int)bits < 0 ? ~bits : bits | 1u << 31;
        return (ulong)(uint)(order ^ int.MinValue) << 32 | ~rising;
    }

    void Emit(Renderer renderer, Camera camera)
    {
        Mesh? mesh;
        Matrix4x4 world;
        try
        {
            mesh = renderer.Show(camera, out world);
        }
        catch (Exception e)
        {
            Log.Error($"Showing {renderer.GetType().Name} on \"{renderer.Object.Name}\"", e);
            return;
        }
        if (mesh == null || mesh.IndexCount == 0)
            return;
        int parts = mesh.SubMeshCount;
        int slots = renderer.SlotCount;

        // Slots beyond the parts draw them again, and before the colours: so a fading figure lays down its depth first.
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
        item.Slot = renderer.ValuesAt(slot);
        item.World = world;
        item.CastsShadow = renderer.CastsShadow && slot == part;
    }

    /// <param name="Place">Sorting order and depth of the renderer, or of its group.</param>
    /// <param name="Set">Keeps a group together among others at the same place.</param>
    /// <param name="Inner">Sorting order and depth within the group.</param>
    readonly record struct Entry(ulong Place, int Set, ulong Inner, Renderer Renderer) : IComparable<Entry>
    {
        public int CompareTo(Entry other)
        {
            if (Place != other.Place)
                return Place < other.Place ? -1 : 1;
            if (Set != other.Set)
                return Set < other.Set ? -1 : 1;
            if (Inner != other.Inner)
                return Inner < other.Inner ? -1 : 1;
            return Renderer.Number.CompareTo(other.Renderer.Number);
        }
    }
}
