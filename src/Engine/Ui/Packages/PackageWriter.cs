using System.Numerics;
using System.Xml.Linq;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>A picture to be packed.</summary>
/// <param name="Pixels">As many for each unit of the design as the package has.</param>
public sealed record PackagePicture(string Name, Picture Pixels, Margin? Slice = null, bool Tiled = false);

/// <summary>
/// Packs pictures and the XML of components into a "_fui.bytes" file with its atlases. Components are named by their
/// attribute "name"; an element "clip" with "frames" and "time" makes a moving picture.
/// </summary>
public sealed class PackageWriter(string packageName, float pixelsPerUnit = 1)
{
    const int AtlasWidth = 1024;
    const int LargestAtlas = 4096;

    /// <summary>Around each picture its edge is repeated, so that no neighbour shows through, in smaller copies too.</summary>
    const int Edge = 4;

    readonly List<PackagePicture> pictures = [];
    readonly List<XElement> components = [];
    readonly List<string> texts = [];
    readonly Dictionary<string, int> textNumbers = [];

    public void Add(PackagePicture picture) => pictures.Add(picture);

    public void Add(XElement component) => components.Add(component);

    /// <returns>The description, and the files that belong beside it.</returns>
    public (byte[] Description, List<(string File, Picture Picture)> Atlases) Write()
    {
        var names = pictures.Select(picture => picture.Name).Concat(components.Select(NameOf));
        if (names.GroupBy(name => name).FirstOrDefault(group => group.Count() > 1) is { } twice)
            throw new InvalidDataException($"\"{twice.Key}\" is there twice");
        var atlases = new List<(string File, Picture Picture)>();
        using var items = new MemoryStream();
        using var writer = new BinaryWriter(items);
        var (pages, places) = Arrange();
        for (int i = 0; i < pages.Count; i++)
        {
            string name = $"atlas{i}";
            atlases.Add((name + ".png", pages[i]));
            Begin(writer, PackageItemType.Atlas, name, new Vector2(pages[i].Width, pages[i].Height) / pixelsPerUnit);
            writer.Write(name + ".png");
        }
        foreach (var (picture, page, place) in places)
            WriteImage(writer, picture, $"atlas{page}", place / pixelsPerUnit);
        foreach (var component in components)
            WriteComponent(writer, component);

        using var whole = new MemoryStream();
        using var head = new BinaryWriter(whole);
        head.Write(PackageReader.Mark);
        head.Write(PackageReader.Version);
        head.Write(packageName);
        head.Write7BitEncodedInt(texts.Count);
        texts.ForEach(head.Write);
        head.Write7BitEncodedInt(pages.Count + places.Count + components.Count);
        writer.Flush();
        items.WriteTo(whole);
        return (whole.ToArray(), atlases);
    }

    static string NameOf(XElement component) => (string?)component.Attribute("name") ?? "";

    static void Begin(BinaryWriter writer, PackageItemType type, string name, Vector2 size)
    {
        writer.Write((byte)type);
        writer.Write(name);
        writer.Write(size.X);
        writer.Write(size.Y);
    }

    void WriteImage(BinaryWriter writer, PackagePicture picture, string atlas, Vector2 place)
    {
        var size = new Vector2(picture.Pixels.Width, picture.Pixels.Height) / pixelsPerUnit;
        Begin(writer, PackageItemType.Image, picture.Name, size);
        writer.Write(picture.Tiled);
        writer.Write(picture.Slice != null);
        if (picture.Slice is { } slice)
        {
            writer.Write(slice.Left);
            writer.Write(slice.Top);
            writer.Write(slice.Right);
            writer.Write(slice.Bottom);
        }
        writer.Write(atlas);
        writer.Write(place.X);
        writer.Write(place.Y);
    }

    void WriteComponent(BinaryWriter writer, XElement component)
    {
        var node = UINode.From(component);
        if (node.Name == "clip")
        {
            string[] frames = node.List("frames");
            var first = pictures.Find(picture => picture.Name == frames[0])
                ?? throw new InvalidDataException($"There is no picture \"{frames[0]}\"");
            var size = new Vector2(first.Pixels.Width, first.Pixels.Height) / pixelsPerUnit;
            Begin(writer, PackageItemType.MovieClip, node.Text("name"), size);
            writer.Write(node.Number("time", 0.1f));
            writer.Write7BitEncodedInt(frames.Length);
            Array.ForEach(frames, writer.Write);
            return;
        }
        using var packed = new MemoryStream();
        using var nodes = new BinaryWriter(packed);
        WriteNode(nodes, node);
        nodes.Flush();
        Begin(writer, PackageItemType.Component, node.Text("name"), node.Point("size"));
        writer.Write7BitEncodedInt((int)packed.Length);
        writer.Write(packed.ToArray());
    }

    void WriteNode(BinaryWriter writer, UINode node)
    {
        writer.Write7BitEncodedInt(Number(node.Name));
        writer.Write7BitEncodedInt(node.Attributes.Count);
        foreach (var (key, value) in node.Attributes)
        {
            writer.Write7BitEncodedInt(Number(key));
            writer.Write7BitEncodedInt(Number(value));
        }
        writer.Write7BitEncodedInt(node.Children.Count);
        foreach (var child in node.Children)
            WriteNode(writer, child);
    }

    int Number(string text)
    {
        if (!textNumbers.TryGetValue(text, out int number))
        {
            textNumbers[text] = number = texts.Count;
            texts.Add(text);
        }
        return number;
    }

    /// <summary>Fills one page after the other, the highest pictures first.</summary>
    (List<Picture> Pages, List<(PackagePicture Picture, int Page, Vector2 Place)> Places) Arrange()
    {
        var places = new List<(PackagePicture, int, Vector2)>();
        var sheets = new List<SheetPlaces>();
        int width = Math.Max(AtlasWidth, pictures.Select(picture => picture.Pixels.Width + Edge * 2).DefaultIfEmpty().Max());
        var highestFirst = pictures.OrderByDescending(picture => picture.Pixels.Height)
            .ThenBy(picture => picture.Name, StringComparer.Ordinal);
        foreach (var picture in highestFirst)
        {
            var (wide, high) = (picture.Pixels.Width + Edge * 2, picture.Pixels.Height + Edge * 2);
            if (sheets.Count == 0 || sheets[^1].Height + high > LargestAtlas)
                sheets.Add(new SheetPlaces(width));
            var (x, y) = sheets[^1].Take(wide, high);
            places.Add((picture, sheets.Count - 1, new Vector2(x + Edge, y + Edge)));
        }
        var pages = sheets.Select(sheet => new Picture(width, sheet.Height, new byte[width * sheet.Height * 4])).ToList();
        foreach (var (picture, page, place) in places)
            Copy(picture.Pixels, pages[page], (int)place.X, (int)place.Y);
        return (pages, places);
    }

    static void Copy(Picture from, Picture to, int left, int top)
    {
        for (int y = -Edge; y < from.Height + Edge; y++)
        {
            int row = Math.Clamp(y, 0, from.Height - 1) * from.Width;
            for (int x = -Edge; x < from.Width + Edge; x++)
            {
                int source = (row + Math.Clamp(x, 0, from.Width - 1)) * 4;
                from.Pixels.AsSpan(source, 4).CopyTo(to.Pixels.AsSpan(((top + y) * to.Width + left + x) * 4));
            }
        }
    }
}
