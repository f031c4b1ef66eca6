using System.Collections;
using System.Numerics;
using Engine;
using Engine.Kit;
using Engine.Scenes;

namespace Game;

/// <summary>
/// A list of any length that creates only as many items as are visible. Items that scroll out of view are reused on the other
/// side. The list must be the only row of a <see cref="ScrollList"/>.
/// </summary>
public class DynamicInfinityListRenderer : Component
{
    readonly List<DynamicInfinityItem> items = [];
    DynamicRect[] positions = [];
    IReadOnlyList<object>? data;
    Area area = null!;
    Area mask = null!;
    ScrollList scroll = null!;
    Routine? moving;

    public Vector2 cellSize { get; set; } = new(200, 40);

    public Vector2 spacingSize { get; set; }

    public int columnCount { get; set; } = 1;

    /// <summary>The template of the items. It has a <see cref="DynamicInfinityItem"/>.</summary>
    public SceneObject? renderGO { get; set; }

    /// <summary>The distance between the upper left corners of neighbouring items.</summary>
    Vector2 CellDistance => cellSize + spacingSize;

    /// <summary>Creates the items. Must be called after all sizes are set.</summary>
    public virtual void InitRendererList(Action<DynamicInfinityItem>? onSelect = null, Action<DynamicInfinityItem>? onUpdateData = null)
    {
        if (items.Count > 0)
            return;
        int count = ((int)Math.Ceiling(mask.Size.Y / CellDistance.Y) + 1) * columnCount;
        for (int i = 0; i < count; i++)
        {
            var item = renderGO!.Copy(Transform).Get<DynamicInfinityItem>()
                ?? throw new InvalidOperationException("Render must extend DynamicInfinityItem");
            (item.OnSelectHandler, item.OnUpdateDataHandler, item.DRect) = (onSelect, onUpdateData, null);
            items.Add(item);
        }
        LayOut(count);
    }

    public void SetDataProvider(IReadOnlyList<object> list)
    {
        LayOut(list.Count);
        data = list;
        foreach (var item in items)
            item.DRect = null;
    }

    public IReadOnlyList<object>? GetDataProvider() => data;

    /// <summary>Updates all items after the data has changed.</summary>
    public void RefreshDataProvider() => SetDataProvider(
        data ?? throw new InvalidOperationException("dataProviders 为空！请先使用SetDataProvider ")); // there is no data yet

    /// <inheritdoc cref="LocateRenderItemAtIndex"/>
    /// <param name="target">An element of the data.</param>
    public virtual void LocateRenderItemAtTarget(object target, float delay) =>
        LocateRenderItemAtIndex(data?.ToList().IndexOf(target) ?? -1, delay);

    /// <summary>Scrolls to an item.</summary>
    /// <param name="delay">The duration in seconds.</param>
    public virtual void LocateRenderItemAtIndex(int index, float delay)
    {
        if (index < 0 || index >= (data?.Count ?? 0))
            throw new ArgumentOutOfRangeException(nameof(index), $"Locate Index Error {index}");
        moving?.Stop();
        moving = StartRoutine(Move(index / columnCount * CellDistance.Y, delay));
    }

    protected override void OnWake()
    {
        area = Object.GetOrAdd<Area>();
        scroll = Transform.Parent!.Object.Get<ScrollList>()!;
        mask = Transform.Parent.Object.Get<Area>()!;
    }

    protected override void OnLateFrame()
    {
        int first = Math.Max(0, (int)(scroll.Scrolled / CellDistance.Y)) * columnCount;
        int end = Math.Min(first + items.Count, positions.Length);
        foreach (var item in items)
        {
            if (item.DRect is { } rect && (rect.Index < first || rect.Index >= end))
                item.DRect = null;
        }

        // A position always uses the same item, so items that stay visible don't change.
        for (int index = first; index < end; index++)
        {
            var item = items[index % items.Count];
            if (item.DRect != positions[index])
                Show(item, positions[index]);
        }
    }

    /// <summary>Calculates the positions of all items, row by row.</summary>
    void LayOut(int count)
    {
        positions = [.. Enumerable.Range(0, count).Select(index =>
        {
            var (row, column) = Math.DivRem(index, columnCount);
            return new DynamicRect(column * CellDistance.X, -row * CellDistance.Y - cellSize.Y, cellSize.X, cellSize.Y, index);
        })];
        area.SizeDelta = new Vector2(0, (count + columnCount - 1) / columnCount * CellDistance.Y);
    }

    void Show(DynamicInfinityItem item, DynamicRect rect)
    {
        item.DRect = rect;
        var (row, column) = Math.DivRem(rect.Index, columnCount);
        item.Object.GetOrAdd<Area>().Place(Vector2.Zero, cellSize, CellDistance * new Vector2(column, row));
        if (rect.Index < data?.Count)
            item.SetData(data[rect.Index]);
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
