using System.Numerics;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>An object whose draw calls change in each frame.</summary>
interface IDrawSource
{
    void Draw(DrawCalls list, in Matrix4x4 toScreen, Box? clip);
}

/// <summary>All draw calls of the stage, in order.</summary>
sealed class DrawCalls
{
    DrawItem[] items = new DrawItem[64];
    int count;

    /// <summary>Whether an <see cref="IDrawSource"/> was added, so that the list must be rebuilt in each frame.</summary>
    public bool Live { get; private set; }

    public ReadOnlySpan<DrawItem> Items => items.AsSpan(0, count);

    public void Clear()
    {
        Array.Clear(items, 0, count);
        count = 0;
        Live = false;
    }

    public void Add(in DrawItem item)
    {
        if (count == items.Length)
            Array.Resize(ref items, count * 2);
        items[count++] = item;
    }

    public void Add(IDrawSource source, in Matrix4x4 toScreen, Box? clip)
    {
        Live = true;
        source.Draw(this, toScreen, clip);
    }
}
