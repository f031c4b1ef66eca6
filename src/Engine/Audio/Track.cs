using System.Runtime.InteropServices;

namespace Engine.Audio;

/// <summary>
/// Silence that a sound is written into. Minutes of music take many megabytes, which here go back at once: a quiet game
/// would not tidy up for a long time.
/// </summary>
sealed unsafe class Track(int length) : IDisposable
{
    readonly float* samples = (float*)NativeMemory.AllocZeroed((nuint)length, sizeof(float));

    public int Length => length;

    public Span<float> Samples => new(samples, length);

    public void Dispose() => NativeMemory.Free(samples);
}
