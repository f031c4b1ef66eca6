/*
 * Packs sound clips and their event list into one byte array, and reads it back. Write and Read
 * must keep the same field order, because nothing but the signature identifies the layout. Clips
 * have no count, so they simply follow each other until the end of the file.
 */
using System.IO.Hashing;
using System.Text;
using System.Text.Json;

namespace Engine.Audio;

/// <summary>
/// The format of sound banks: a signature, the list of events, and the name, checksum and data of each clip.
/// </summary>
public static class BankFile
{
    const uint Signature = 0x31424E53; // "SNB1"

    public static byte[] Write(BankText text, IEnumerable<KeyValuePair<string, byte[]>> clips)
    {
        var file = new MemoryStream();
        using var writer = new BinaryWriter(file, Encoding.UTF8);
        writer.Write(Signature);
        writer.Write(Json.Write(text));
        foreach (var (name, bytes) in clips)
        {
            writer.Write(name);
            writer.Write(Crc32.HashToUInt32(bytes));
            writer.Write(bytes.Length);
            writer.Write(bytes);
        }
        return file.ToArray();
    }

    /// <exception cref="InvalidDataException">The file is damaged or isn't a sound bank.</exception>
    internal static (BankText Text, Dictionary<string, ClipFile> Clips) Read(byte[] file)
    {
        // Checksums are only carried along here. ClipFile compares them when it decodes a clip.
        var clips = new Dictionary<string, ClipFile>();
        var stream = new MemoryStream(file);
        using var reader = new BinaryReader(stream, Encoding.UTF8);
        try
        {
            if (reader.ReadUInt32() != Signature)
                throw new InvalidDataException("it isn't a sound bank");
            var text = Json.Read<BankText>(reader.ReadString()) ?? throw new InvalidDataException("it has no list of events");
            while (stream.Position < stream.Length)
            {
                string name = reader.ReadString();
                uint checksum = reader.ReadUInt32();
                int length = reader.ReadInt32();
                // Checked before slicing: with 10 bytes left, a length of 12 is reported as damage
                // by the catch below.
                if (length < 0 || length > stream.Length - stream.Position)
                    throw new EndOfStreamException();
                // The clip refers to a slice of the file's array, so the array must not change
                // afterwards. If a name occurs twice, the last clip wins.
                clips[name] = new ClipFile(name, file.AsMemory((int)stream.Position, length), checksum);
                // Slicing doesn't move the stream, so skip the data to reach the next name.
                stream.Position += length;
            }
            return (text, clips);
        }
        catch (Exception e) when (e is EndOfStreamException or FormatException or JsonException)
        {
            throw new InvalidDataException($"it is damaged: {e.Message}", e);
        }
    }
}
