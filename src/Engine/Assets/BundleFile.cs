/*
 * Stores assets in one file and reads them back one at a time. Write puts the signature and the
 * length of the list first, then the list, then the data, and ReadList has to read the fields in
 * the same order. Open checks only the list; the data of an asset is read and compared with its
 * checksum when Read is called. The file stays open until Dispose.
 */
using System.IO.Hashing;
using System.Text;
using K4os.Compression.LZ4;

namespace Engine.Assets;

/// <summary>The location of an asset in a bundle file.</summary>
/// <param name="Stored">
/// The number of bytes in the file. Less than <paramref name="Size"/> if the asset is compressed.
/// </param>
/// <param name="Checksum">The checksum of the stored bytes.</param>
public readonly record struct BundleEntry(string Name, AssetKind Kind, long Start, int Stored, int Size, uint Checksum);

/// <summary>
/// A file with many assets: a signature, the list of entries, and the data of each asset, which may be compressed. Entries
/// can be read on any thread.
/// </summary>
public sealed class BundleFile : IDisposable
{
    const uint Signature = 0x32424E54; // "TNB2"
    const int MaxAssetSize = 256 << 20;
    const int MaxListSize = 64 << 20;

    readonly FileStream file;
    readonly Dictionary<string, BundleEntry> entries = [];

    BundleFile(FileStream file) => this.file = file;

    public IReadOnlyDictionary<string, BundleEntry> Entries => entries;

    /// <exception cref="InvalidDataException">The file is damaged or isn't a bundle.</exception>
    public static BundleFile Open(string path)
    {
        // Other handles may read, rename or delete the file while the bundle is open, but not
        // write to it.
        var bundle = new BundleFile(new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete));
        try
        {
            bundle.ReadList();
            return bundle;
        }
        catch (Exception e) when (e is EndOfStreamException or FormatException or ArgumentException)
        {
            bundle.Dispose();
            throw new InvalidDataException("its list of assets is damaged", e);
        }
        catch
        {
            // Errors such as a wrong signature already have a fitting message, so only the file
            // has to be closed.
            bundle.Dispose();
            throw;
        }
    }

    /// <exception cref="InvalidDataException">The data is damaged.</exception>
    public byte[] Read(in BundleEntry entry)
    {
        byte[] bytes = GC.AllocateUninitializedArray<byte>(entry.Size);
        Read(entry, bytes);
        return bytes;
    }

    /// <param name="into">As long as the asset.</param>
    /// <exception cref="InvalidDataException">The data is damaged.</exception>
    public void Read(in BundleEntry entry, Span<byte> into)
    {
        // Equal sizes mean that the asset isn't compressed, so it is read straight into the
        // target. If the checksum is wrong, the target already holds the damaged bytes.
        var stored = entry.Stored == entry.Size ? into : new byte[entry.Stored];
        for (int read = 0; read < stored.Length;)
        {
            // One call may return fewer bytes than asked for, so the loop goes on from there; 0
            // means the end of the file. The explicit offset makes the read independent of the
            // stream's position, which threads would otherwise share.
            int more = RandomAccess.Read(file.SafeFileHandle, stored[read..], entry.Start + read);
            read += more > 0 ? more : throw new InvalidDataException("the file ends too early");
        }
        if (Crc32.HashToUInt32(stored) != entry.Checksum)
            throw new InvalidDataException("its bytes are damaged");
        if (stored.Length < entry.Size && LZ4Codec.Decode(stored, into) != entry.Size)
            throw new InvalidDataException("the file ends too early");
    }

    public void Dispose() => file.Dispose();

    public static void Write(Stream to, IEnumerable<(string Name, AssetKind Kind, byte[] Bytes)> assets)
    {
        var list = new MemoryStream();
        var data = new MemoryStream();
        using (var writer = new BinaryWriter(list, Encoding.UTF8, leaveOpen: true))
        {
            foreach (var (name, kind, bytes) in assets.OrderBy(asset => asset.Name, StringComparer.Ordinal))
            {
                byte[] packed = Compress(bytes);
                // Data that doesn't shrink is stored as it is, because Read takes equal lengths to
                // mean uncompressed: 1000 bytes that pack to 1000 are stored raw.
                byte[] stored = packed.Length < bytes.Length ? packed : bytes;
                writer.Write(name);
                writer.Write((byte)kind);
                // The offset counts from the start of the data, as the length of the list isn't
                // known yet.
                writer.Write(data.Length);
                writer.Write(stored.Length);
                writer.Write(bytes.Length);
                writer.Write(Crc32.HashToUInt32(stored));
                data.Write(stored);
            }
        }
        using var header = new BinaryWriter(to, Encoding.UTF8, leaveOpen: true);
        header.Write(Signature);
        header.Write((int)list.Length);
        header.Write(list.ToArray());
        data.WriteTo(to);
    }

    void ReadList()
    {
        using var header = new BinaryReader(file, Encoding.UTF8, leaveOpen: true);
        if (header.ReadUInt32() != Signature)
            throw new InvalidDataException("it isn't a bundle");
        int length = header.ReadInt32();
        if (length is < 0 or > MaxListSize || length > file.Length)
            throw new InvalidDataException("its list of assets is damaged");
        // With a list of 100 bytes, the data starts at 4 + 4 + 100 = 108, and an entry with offset
        // 20 starts at 128.
        long dataStart = file.Position + length;
        using var list = new BinaryReader(new MemoryStream(header.ReadBytes(length)), Encoding.UTF8);
        while (list.BaseStream.Position < length)
        {
            var entry = new BundleEntry(
                list.ReadString(), (AssetKind)list.ReadByte(), dataStart + list.ReadInt64(), list.ReadInt32(), list.ReadInt32(),
                list.ReadUInt32());
            if (entry.Start < dataStart || entry.Stored < 0 || entry.Size is < 0 or > MaxAssetSize
                || entry.Stored > entry.Size || entry.Start + entry.Stored > file.Length)
            {
                throw new InvalidDataException($"the entry of {entry.Name} is damaged");
            }
            // If a name occurs twice, the later entry wins.
            entries[entry.Name] = entry;
        }
    }

    static byte[] Compress(byte[] bytes)
    {
        // The buffer has the worst-case size, because packed data can be longer than its input.
        var packed = new byte[LZ4Codec.MaximumOutputSize(bytes.Length)];
        return packed[..LZ4Codec.Encode(bytes, packed, LZ4Level.L09_HC)];
    }
}
