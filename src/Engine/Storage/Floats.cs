/*
 * Reinterprets the bytes of a struct as floats and back, so the array follows the struct's memory
 * layout.
 */
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Converts between structs of floats and arrays.</summary>
static class Floats
{
    public static float[] Of<T>(T value) where T : unmanaged => MemoryMarshal.Cast<T, float>(new Span<T>(ref value)).ToArray();

    /// <summary>
    /// Throws if the array is shorter than T, and ignores surplus numbers.
    /// </summary>
    public static T To<T>(float[] numbers) where T : unmanaged => MemoryMarshal.Read<T>(MemoryMarshal.AsBytes(numbers.AsSpan()));
}
