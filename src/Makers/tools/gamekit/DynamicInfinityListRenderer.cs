using System.Collections;
using System.Numerics;
using Engine;
using Engine.Kit;
using Engine.Scenes;

namespace Game;

/// <summary>
/// A list of any length with no more items than can be seen at once: those that scroll out of view come in again at the other
/// side. It is the only row of a <see cref="ScrollList"/>.
/// </summary>
public sealed class DynamicInfinityListRenderer : Component
{
    readonly List<DynamicInfinityItem> items = [];
    IReadOnlyList<object> data = [];
    Area area = null!;
    Area mask = null!;
    ScrollList scroll = null!;
    Routine? moving;

    public Vector2 CellSize { get; set; } = new(200, 40);

    public Vector2 SpacingSize { get; set; }

    public int ColumnCount { get; set; } = 1;

    Vector2 Block => CellSize + SpacingSize;

    /// <summary>Makes the items, once the size of everything is known.</summary>
    public void InitRendererList<T>() where T : DynamicInfinityItem, new()
    {
        int rows = (int)Math.Ceiling(mask.Size.Y / Block.Y) + 1;
        for (int i = 0; i < rows * ColumnCount; i++)
        {
            var made = new SceneObject(typeof(T).Name, Transform);
            made.Add<Area>();
            items.Add(made.Add<T>());
            made.Active = false;
        }
    }

    /// <summary>Shows other data, or the same anew after it has changed.</summary>
    public void SetDataProvider(IReadOnlyList<object> list)
    {
        data = list;
        area.SizeDelta = new Vector2(0, (data.Count + ColumnCount - 1) / ColumnCount * Block.Y);
        foreach (var item in items)
            Release(item);
    }

    /// <summary>Scrolls until an item stands at the top, or the list ends.</summary>
    /// <param name="delay">Seconds that it takes.</param>
    public void LocateRenderItemAtIndex(int index, float delay)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(index);
        ArgumentOutOfRangeException.ThrowIfGreaterThanOrEqual(index, data.Count);
        moving?.Stop();
        moving = StartRoutine(Move(index / ColumnCount * Block.Y, delay));
    }

    protected override void OnWake()
    {
        area = Object.GetOrAdd<Area>();
        scroll = Transform.Parent!.Object.Get<ScrollList>()!;
        mask = Transform.Parent.Object.Get<Area>()!;
    }

    protected override void OnLateFrame()
    {
        int first = Math.Max(0, (int)(scroll.Scrolled / Block.Y)) * ColumnCount;
        int end = Math.Min(first + items.Count, data.Count);
        foreach (var item in items)
        {
            if (item.Index >= 0 && (item.Index < first || item.Index >= end))
                Release(item);
        }

        // Each place in the list always has the same item, so that those in view keep theirs.
        for (int index = first; index < end; index++)
        {
            var item = items[index % items.Count];
            if (item.Index != index)
                Show(item, index);
        }
    }

    static void Release(DynamicInfinityItem item)
    {
        item.Index = -1;
        item.Object.Active = false;
    }

    void Show(DynamicInfinityItem item, int index)
    {
        item.Index = index;
        item.Object.Active = true;
        item.Object.Get<Area>()!.Place(Vector2.Zero, CellSize, Block * new Vector2(index % ColumnCount, index / ColumnCount));
        item.SetData(data[index]);
    }

    IEnumerator Move(float to, float delay)
    {
        float from = scroll.Scrolled;
        for (float passed = 0; passed < delay; passed += Clock.FrameTime)
        {
            scroll.Scrolled = float.Lerp(from, to, passed / delay);
            yield return null;
        }
        scroll.Scrolled = to;
    }
}
