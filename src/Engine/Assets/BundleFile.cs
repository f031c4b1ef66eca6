using System.IO.Compression;
using System.IO.Hashing;
using System.Text;

namespace Engine.Assets;

/// <summary>One asset's place in a bundle file.</summary>
/// <param name="Stored">Its bytes in the file; fewer than <paramref name="Size"/> when compressed.</param>
/// <param name="Check">A checksum of the stored bytes.</param>
public readonly record struct BundleEntry(string Name, AssetKind Kind, long Start, int Stored, int Size, uint Check);

/// <summary>
/// Many assets in one file: a mark, the list of entries, then each asset's bytes, compressed where that helps. Reading
/// needs no lock: any thread may ask for any entry.
/// </summary>
public sealed class BundleFile : IDisposable
{
    const uint Mark = 0x31424E54; // "TNB1"
    const int LongestAsset = 256 << 20;
    const int LongestList = 64 << 20;

    readonly FileStream file;
    readonly Dictionary<string, BundleEntry> entries = [];

    BundleFile(FileStream file) => this.file = file;

    public IReadOnlyDictionary<string, BundleEntry> Entries => entries;

    /// <exception cref="InvalidDataException">The file is damaged or no bundle.</exception>
    public static BundleFile Open(string path)
    {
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
            bundle.Dispose();
            throw;
        }
    }

    /// <exception cref="InvalidDataException">The asset's bytes are not those that were packed.</exception>
    public byte[] Read(in BundleEntry entry)
    {
        var stored = new byte[entry.Stored];
        for (int read = 0; read < stored.Length;)
        {
            int more = RandomAccess.Read(file.SafeFileHandle, stored.AsSpan(read), entry.Start + read);
            read += more > 0 ? more : throw new InvalidDataException("the file ends too early");
        }
        if (Crc32.HashToUInt32(stored) != entry.Check)
            throw new InvalidDataException("its bytes are damaged");
        return entry.Stored == entry.Size ? stored : Inflate(stored, entry.Size);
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
                byte[] packed = Deflate(bytes);
                byte[] stored = packed.Length < bytes.Length ? packed : bytes;
                writer.Write(name);
                writer.Write((byte)kind);
                writer.Write(data.Length);
                writer.Write(stored.Length);
                writer.Write(bytes.Length);
                writer.Write(Crc32.HashToUInt32(stored));
                data.Write(stored);
            }
        }
        using var head = new BinaryWriter(to, Encoding.UTF8, leaveOpen: true);
        head.Write(Mark);
        head.Write((int)list.Length);
        head.Write(list.ToArray());
        data.WriteTo(to);
    }

    void ReadList()
    {
        using var head = new BinaryReader(file, Encoding.UTF8, leaveOpen: true);
        if (head.ReadUInt32() != Mark)
            throw new InvalidDataException("it is no bundle");
        int length = head.ReadInt32();
        if (length is < 0 or > LongestList || length > file.Length)
            throw new InvalidDataException("its list of assets is damaged");
        long dataStart = file.Position + length;
        using var list = new BinaryReader(new MemoryStream(head.ReadBytes(length)), Encoding.UTF8);
        while (list.BaseStream.Position < length)
        {
            var entry = new BundleEntry(
                list.ReadString(), (AssetKind)list.ReadByte(), dataStart + list.ReadInt64(), list.ReadInt32(), list.ReadInt32(),
                list.ReadUInt32());
            if (entry.Start < dataStart || entry.Stored < 0 || entry.Size is < 0 or > LongestAsset
                || entry.Stored > entry.Size || entry.Start + entry.Stored > file.Length)
            {
                throw new InvalidDataException($"the entry of {entry.Name} is damaged");
            }
            entries[entry.Name] = entry;
        }
    }

    static byte[] Deflate(byte[] bytes)
    {
        var packed = new MemoryStream();
        using (var deflate = new DeflateStream(packed, CompressionLevel.Optimal))
            deflate.Write(bytes);
        return packed.ToArray();
    }

    static byte[] Inflate(byte[] stored, int size)
    {
        var bytes = new byte[size];
        using var inflate = new DeflateStream(new MemoryStream(stored), CompressionMode.Decompress);
        return inflate.ReadAtLeast(bytes, size, throwOnEndOfStream: false) == size
            ? bytes
            : throw new InvalidDataException("the file ends too early");
    }
}
