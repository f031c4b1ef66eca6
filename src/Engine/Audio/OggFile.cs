/*
 * Decodes a complete file from memory into a clip of converted samples, keeping the file's channel
 * count and sample rate. Failures reach the caller as InvalidDataException.
 */
using System.Runtime.InteropServices;
using NVorbis;

namespace Engine.Audio;

/// <summary>Reads Ogg Vorbis files.</summary>
static class OggFile
{
    /// <exception cref="InvalidDataException">The file is damaged or isn't in this format.</exception>
    public static Clip Read(ReadOnlyMemory<byte> file)
    {
        try
        {
            MemoryMarshal.TryGetArray(file, out var bytes);
            // The offset and count matter because the memory may be only a slice of a larger
            // array.
            using var reader = new VorbisReader(new MemoryStream(bytes.Array!, bytes.Offset, bytes.Count, writable: false));
            // The exception filter below lets this error through, so its message isn't replaced by
            // the one about damage.
            if (reader.Channels is not (1 or 2))
                throw new InvalidDataException("only one or two channels can be played");
            var samples = new List<short>();
            var part = new float[8192];
            for (int read; (read = reader.ReadSamples(part, 0, part.Length)) > 0;)
            {
                // The buffer is reused, so values after the read count are left over from earlier
                // passes.
                foreach (float value in part.AsSpan(0, read))
                    samples.Add(Clip.ToSample(value));
            }
            return new Clip([.. samples], reader.Channels, reader.SampleRate);
        }
        // The decoder throws various exceptions for damaged files.
        catch (Exception e) when (e is not InvalidDataException)
        {
            throw new InvalidDataException($"it isn't an Ogg Vorbis file, or it is damaged: {e.Message}", e);
        }
    }
}
