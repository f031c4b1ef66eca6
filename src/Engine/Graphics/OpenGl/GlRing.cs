using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>
/// A buffer that is refilled constantly. Allocating new storage each time would cost more than drawing. Instead, new content
/// is appended, and old storage is reused when the GPU has finished reading it.
/// </summary>
sealed unsafe class GlRing<T>(GL gl) where T : unmanaged
{
    const int Parts = 3;
    const ulong MaxWaitNanoseconds = 1_000_000_000;

    /// <summary>
    /// A fence for each part. It is signalled after the GPU has read the part. 0 means that there is nothing to wait for.
    /// </summary>
    readonly nint[] fences = new nint[Parts];

    int partSize;
    int part;
    int used;
    T* next;

    public uint Id { get; } = gl.GenBuffer();

    /// <summary>
    /// Whether the driver is out of memory. If so, don't call <see cref="Take"/> until the next <see cref="Begin"/>.
    /// </summary>
    public bool IsOutOfMemory => next == null;

    /// <summary>Reserves space for new content. Call <see cref="End"/> before drawing.</summary>
    /// <returns>The index of the first element.</returns>
    public int Begin(int maxCount)
    {
        gl.BindBuffer(BufferTargetARB.CopyWriteBuffer, Id);
        if (maxCount > partSize)
            Grow(maxCount);
        else if (used + maxCount > partSize)
            BeginNextPart();
        int index = part * partSize + used;
        const MapBufferAccessMask access =
            MapBufferAccessMask.WriteBit | MapBufferAccessMask.UnsynchronizedBit | MapBufferAccessMask.InvalidateRangeBit;
        next = (T*)gl.MapBufferRange(
            BufferTargetARB.CopyWriteBuffer, (nint)index * sizeof(T), (nuint)(maxCount * sizeof(T)), access);
        if (IsOutOfMemory)
            StartAgain();
        return index;
    }

    /// <summary>Allocates new storage at the next call of <see cref="Begin"/>.</summary>
    public void StartAgain() => partSize = 0;

    /// <summary>Returns the next elements. Don't read them, because this is slow in GPU memory.</summary>
    public Span<T> Take(int count)
    {
        var taken = new Span<T>(next, count);
        next += count;
        used += count;
        return taken;
    }

    public void End()
    {
        gl.BindBuffer(BufferTargetARB.CopyWriteBuffer, Id);
        gl.UnmapBuffer(BufferTargetARB.CopyWriteBuffer);
    }

    /// <summary>Allocates new storage. The driver keeps the old one until the GPU has finished reading it.</summary>
    void Grow(int minSize)
    {
        partSize = Math.Max(minSize + minSize / 2, 1 << 12);
        gl.BufferData(BufferTargetARB.CopyWriteBuffer, (nuint)(Parts * partSize * sizeof(T)), null, BufferUsageARB.StreamDraw);
        for (part = 0; part < Parts; part++)
            DeleteFence(part);
        (part, used) = (0, 0);
    }

    void BeginNextPart()
    {
        fences[part] = gl.FenceSync(SyncCondition.SyncGpuCommandsComplete, SyncBehaviorFlags.None);
        (part, used) = ((part + 1) % Parts, 0);
        if (fences[part] == 0)
            return;
        gl.ClientWaitSync(fences[part], SyncObjectMask.Bit, MaxWaitNanoseconds);
        DeleteFence(part);
    }

    void DeleteFence(int part)
    {
        if (fences[part] != 0)
            gl.DeleteSync(fences[part]);
        fences[part] = 0;
    }
}
