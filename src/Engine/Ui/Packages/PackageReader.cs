using System.Numerics;

namespace Engine.Ui;

/// <summary>Reads what <see cref="PackageWriter"/> writes. Components are only read when one of them is made.</summary>
static class PackageReader
{
    /// <summary>"UIPK" as a number.</summary>
    public const uint Mark = 0x4B504955;

    public const byte Version = 1;

    public static UIPackage Read(byte[] description, PackageLoader loader)
    {
        using var reader = new BinaryReader(new MemoryStream(description));
        if (reader.ReadUInt32() != Mark || reader.ReadByte() != Version)
            throw new InvalidDataException("it isn't of this version");
        var package = new UIPackage(reader.ReadString(), loader);
        string[] texts = new string[Count(reader)];
        for (int i = 0; i < texts.Length; i++)
            texts[i] = reader.ReadString();
        for (int left = Count(reader); left > 0; left--)
            ReadItem(reader, package, texts);
        return package;
    }

    static void ReadItem(BinaryReader reader, UIPackage package, string[] texts)
    {
        var type = (PackageItemType)reader.ReadByte();
        string name = reader.ReadString();
        var size = ReadPoint(reader);
        switch (type)
        {
            case PackageItemType.Atlas:
                package.Add(new PackageItem(package, name, type) { Size = size, File = reader.ReadString() }, null);
                break;
            case PackageItemType.Image:
                ReadImage(reader, package, name, size);
                break;
            case PackageItemType.MovieClip:
                var clip = new PackageItem(package, name, type) { Size = size, FrameTime = reader.ReadSingle() };
                var frames = new PackageItem[Count(reader)];
                for (int i = 0; i < frames.Length; i++)
                    frames[i] = Find(package, reader.ReadString());
                clip.Frames = frames;
                package.Add(clip, null);
                break;
            case PackageItemType.Component:
                byte[] packed = reader.ReadBytes(Count(reader));
                package.Add(new PackageItem(package, name, type) { Size = size, Packed = () => ReadNode(packed, texts) }, null);
                break;
            default:
                throw new InvalidDataException($"{package.Name} has an item of type {type}");
        }
    }

    static void ReadImage(BinaryReader reader, UIPackage package, string name, Vector2 size)
    {
        bool tiled = reader.ReadBoolean();
        Margin? slice = reader.ReadBoolean()
            ? new Margin(reader.ReadSingle(), reader.ReadSingle(), reader.ReadSingle(), reader.ReadSingle())
            : null;
        var atlas = Find(package, reader.ReadString());
        var place = ReadPoint(reader);
        var image = new PackageItem(package, name, PackageItemType.Image) { Size = size, Tiled = tiled, Slice = slice };
        package.Add(image, new PackageSprite(atlas, new Rect(place.X, place.Y, size.X, size.Y), false, Vector2.Zero, size));
    }

    static UINode ReadNode(byte[] packed, string[] texts)
    {
        using var reader = new BinaryReader(new MemoryStream(packed));
        return ReadNode(reader, texts, depth: 0);
    }

    static UINode ReadNode(BinaryReader reader, string[] texts, int depth)
    {
        const int deepest = 100;
        if (depth > deepest)
            throw new InvalidDataException("it is nested too deeply");
        string name = texts[reader.Read7BitEncodedInt()];
        var attributes = new KeyValuePair<string, string>[Count(reader)];
        for (int i = 0; i < attributes.Length; i++)
            attributes[i] = KeyValuePair.Create(texts[reader.Read7BitEncodedInt()], texts[reader.Read7BitEncodedInt()]);
        var children = new UINode[Count(reader)];
        for (int i = 0; i < children.Length; i++)
            children[i] = ReadNode(reader, texts, depth + 1);
        return new UINode(name, attributes, children);
    }

    static PackageItem Find(UIPackage package, string name) =>
        package.GetItemByName(name) ?? throw new InvalidDataException($"{package.Name} lacks \"{name}\"");

    static Vector2 ReadPoint(BinaryReader reader) => new(reader.ReadSingle(), reader.ReadSingle());

    /// <summary>A count that the rest of the file can hold, whatever a damaged one says.</summary>
    static int Count(BinaryReader reader)
    {
        int count = reader.Read7BitEncodedInt();
        long left = reader.BaseStream.Length - reader.BaseStream.Position;
        return count >= 0 && count <= left ? count : throw new InvalidDataException("it ends too early");
    }
}
