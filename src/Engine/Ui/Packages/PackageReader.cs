/*
 * Turns the bytes of a package file into a UIPackage in one forward pass: header, text table, then
 * the items. Fields carry no marks of their own, so they must be read in exactly the order in
 * which the writer put them. Items refer to each other by name and are looked up among those
 * already added, so atlases must precede their images, and images the animations that use them.
 * The nodes of a component stay packed until its description is first requested.
 */
using System.Numerics;

namespace Engine.Ui;

/// <summary>Reads the files of <see cref="PackageWriter"/>. Components are read only when they are first used.</summary>
static class PackageReader
{
    /// <summary>"UIPK" in ASCII.</summary>
    public const uint Magic = 0x4B504955;

    /// <summary>
    /// Read accepts only this number. A change to the layout needs a new one, or older files would
    /// be misread instead of rejected.
    /// </summary>
    public const byte Version = 1;

    public static UIPackage Read(byte[] description, PackageLoader loader)
    {
        using var reader = new BinaryReader(new MemoryStream(description));
        if (reader.ReadUInt32() != Magic || reader.ReadByte() != Version)
            throw new InvalidDataException("it isn't a UI package of this version");
        var package = new UIPackage(reader.ReadString(), loader);
        string[] texts = new string[ReadCount(reader)];
        for (int i = 0; i < texts.Length; i++)
            texts[i] = reader.ReadString();
        for (int remaining = ReadCount(reader); remaining > 0; remaining--)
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
                package.Add(new PackageItem(package, name, type) { Size = size, File = reader.ReadString() }, sprite: null);
                break;
            case PackageItemType.Image:
                ReadImage(reader, package, name, size);
                break;
            case PackageItemType.MovieClip:
                var clip = new PackageItem(package, name, type) { Size = size, FrameTime = reader.ReadSingle() };
                var frames = new PackageItem[ReadCount(reader)];
                for (int i = 0; i < frames.Length; i++)
                    frames[i] = Find(package, reader.ReadString());
                clip.Frames = frames;
                package.Add(clip, sprite: null);
                break;
            case PackageItemType.Component:
                // The length lets the reader step over the nodes without decoding them. The
                // function below keeps these bytes and the text table, not the reader, which is
                // already disposed when the description is requested.
                byte[] packed = reader.ReadBytes(ReadCount(reader));
                UINode ReadDescription() => ReadNode(packed, texts);
                package.Add(new PackageItem(package, name, type) { Size = size, DescriptionReader = ReadDescription }, sprite: null);
                break;
            // Sounds end here too. Items don't store their total length, so one that isn't
            // understood can't be skipped.
            default:
                throw new InvalidDataException($"{package.Name} has an item of type {type}");
        }
    }

    static void ReadImage(BinaryReader reader, UIPackage package, string name, Vector2 size)
    {
        bool tiled = reader.ReadBoolean();
        // The flag tells whether four numbers follow. C# evaluates arguments from left to right,
        // so they are read as left, top, right and bottom.
        Margin? slice = reader.ReadBoolean()
            ? new Margin(reader.ReadSingle(), reader.ReadSingle(), reader.ReadSingle(), reader.ReadSingle())
            : null;
        var atlas = Find(package, reader.ReadString());
        var position = ReadPoint(reader);
        var image = new PackageItem(package, name, PackageItemType.Image) { Size = size, Tiled = tiled, Slice = slice };
        var area = new Rect(position.X, position.Y, size.X, size.Y);
        package.Add(image, new PackageSprite(atlas, area, Rotated: false, Offset: Vector2.Zero, OriginalSize: size));
    }

    static UINode ReadNode(byte[] packed, string[] texts)
    {
        using var reader = new BinaryReader(new MemoryStream(packed));
        return ReadNode(reader, texts, depth: 0);
    }

    static UINode ReadNode(BinaryReader reader, string[] texts, int depth)
    {
        // The root has depth 0. The limit turns endless recursion, which would end the process,
        // into an exception that PackageItem catches and logs.
        const int maxDepth = 100;
        if (depth > maxDepth)
            throw new InvalidDataException("it is nested too deeply");
        string name = texts[reader.Read7BitEncodedInt()];
        var attributes = new KeyValuePair<string, string>[ReadCount(reader)];
        for (int i = 0; i < attributes.Length; i++)
            attributes[i] = KeyValuePair.Create(texts[reader.Read7BitEncodedInt()], texts[reader.Read7BitEncodedInt()]);
        var children = new UINode[ReadCount(reader)];
        for (int i = 0; i < children.Length; i++)
            children[i] = ReadNode(reader, texts, depth + 1);
        return new UINode(name, attributes, children);
    }

    static PackageItem Find(UIPackage package, string name) =>
        package.GetItemByName(name) ?? throw new InvalidDataException($"{package.Name} lacks \"{name}\"");

    static Vector2 ReadPoint(BinaryReader reader) => new(reader.ReadSingle(), reader.ReadSingle());

    /// <summary>Reads a count. Damaged files may contain counts that are larger than the rest of the file.</summary>
    static int ReadCount(BinaryReader reader)
    {
        // Each counted element takes at least one byte, so a valid count can't exceed the bytes
        // that are left. With 5 bytes left, a count of 1000 is rejected before an array of that
        // size is allocated.
        int count = reader.Read7BitEncodedInt();
        long remaining = reader.BaseStream.Length - reader.BaseStream.Position;
        return count >= 0 && count <= remaining ? count : throw new InvalidDataException("it ends too early");
    }
}
