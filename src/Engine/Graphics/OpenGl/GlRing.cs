using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>
/// A buffer that is filled all the time. New storage for each filling would cost more than drawing it, so they follow each
/// other in one, and begin at its start again when the graphics card is done with what was there.
/// </summary>
sealed unsafe class GlRing<T>(GL gl) where T : unmanaged
{
    const int Parts = 3;
    const ulong LongestWait = 1_000_000_000;

    /// <summary>For each part: passed once it was read. 0 is nothing to wait for.</summary>
    readonly nint[] fences = new nint[Parts];

    int partSize;
    int part;
    int used;
    T* free;

    public uint Id { get; } = gl.GenBuffer();

    /// <summary>The driver has no memory to write to, so nothing may be taken before the next beginning.</summary>
    public bool IsRefused => free == null;

    /// <summary>Makes room for new content. Nothing can be drawn before <see cref="End"/>.</summary>
    /// <returns>The place of the first one.</returns>
    public int Begin(int most)
    {
        gl.BindBuffer(BufferTargetARB.CopyWriteBuffer, Id);
        if (most > partSize)
            Grow(most);
        else if (used + most > partSize)
            BeginNextPart();
        int place = part * partSize + used;
        const MapBufferAccessMask access =
            MapBufferAccessMask.WriteBit | MapBufferAccessMask.UnsynchronizedBit | MapBufferAccessMask.InvalidateRangeBit;
        free = (T*)gl.MapBufferRange(
            BufferTargetARB.CopyWriteBuffer, (nint)place * sizeof(T), (nuint)(most * sizeof(T)), access);
        if (IsRefused)
            partSize = 0; // The next beginning asks for new storage.
        return place;
    }

    /// <summary>The next ones, to be written but never read: that is slow in the memory of a graphics card.</summary>
    public Span<T> Take(int count)
    {
        var taken = new Span<T>(free, count);
        free += count;
        used += count;
        return taken;
    }

    public void End()
    {
        gl.BindBuffer(BufferTargetARB.CopyWriteBuffer, Id);
        gl.UnmapBuffer(BufferTargetARB.CopyWriteBuffer);
    }

    /// <summary>Takes new storage; the driver keeps the old one as long as it is read.</summary>
    void Grow(int atLeast)
    {
        partSize = Math.Max(atLeast + atLeast / 2, 1 << 12);
        gl.BufferData(BufferTargetARB.CopyWriteBuffer, (nuint)(Parts * partSize * sizeof(T)), null, BufferUsageARB.StreamDraw);
        for (part = 0; part < Parts; part++)
            Forget(part);
        (part, used) = (0, 0);
    }

    void BeginNextPart()
    {
        fences[part] = gl.FenceSync(SyncCondition.SyncGpuCommandsComplete, SyncBehaviorFlags.None);
        (part, used) = ((part + 1) % Parts, 0);
        if (fences[part] == 0)
            return;
        gl.ClientWaitSync(fences[part], SyncObjectMask.Bit, LongestWait);
        Forget(part);
    }

    void Forget(int part)
    {
        if (fences[part] != 0)
            gl.DeleteSync(fences[part]);
        fences[part] = 0;
    }
}
