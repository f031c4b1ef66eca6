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

    public uint Id { get; } = gl.GenBuffer();

    /// <returns>The place of the first one.</returns>
    public int Write(ReadOnlySpan<T> content)
    {
        gl.BindBuffer(BufferTargetARB.CopyWriteBuffer, Id);
        if (content.Length > partSize)
            Grow(content.Length);
        else if (used + content.Length > partSize)
            BeginNextPart();
        int place = part * partSize + used;
        used += content.Length;
        const MapBufferAccessMask access =
            MapBufferAccessMask.WriteBit | MapBufferAccessMask.UnsynchronizedBit | MapBufferAccessMask.InvalidateRangeBit;
        void* there = gl.MapBufferRange(
            BufferTargetARB.CopyWriteBuffer, (nint)place * sizeof(T), (nuint)(content.Length * sizeof(T)), access);
        content.CopyTo(new Span<T>(there, content.Length));
        gl.UnmapBuffer(BufferTargetARB.CopyWriteBuffer);
        return place;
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
