/*
 * Collects images and component XML and packs them into one binary description and a list of atlas
 * pictures. Write checks the names, lets Arrange place the images on pages, and then writes
 * atlases, images and components in this order, because the reader finds names only among items it
 * has already read. The nodes of components refer to a shared text table that grows while they are
 * written, so the items go to a stream of their own and are appended after the header and the
 * finished table.
 */
using System.Numerics;
using System.Xml.Linq;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>An image for a package.</summary>
/// <param name="Pixels">The image data. All images of a package must have the same number of pixels per unit.</param>
public sealed record PackagePicture(string Name, Picture Pixels, Margin? Slice = null, bool Tiled = false);

/// <summary>
/// Writes a "_fui.bytes" file and its atlases from images and the XML of components. The attribute "name" is the component's
/// name. An element "clip" with the attributes "frames" and "time" describes an animation.
/// </summary>
public sealed class PackageWriter(string packageName, float pixelsPerUnit = 1)
{
    /// <summary>
    /// The minimum width. Arrange widens all pages if an image with its borders needs more.
    /// </summary>
    const int AtlasWidth = 1024;
    const int MaxAtlasHeight = 4096;

    /// <summary>
    /// The border around each image, which repeats its edge. Otherwise, neighbouring images would be visible at the edges,
    /// especially in mipmaps.
    /// </summary>
    const int BorderSize = 4;

    readonly List<PackagePicture> pictures = [];
    readonly List<XElement> components = [];
    /// <summary>
    /// Nodes store positions in this list, and textIndexes maps each text back to its position.
    /// Texts are only ever appended, so numbers that were already written stay valid.
    /// </summary>
    readonly List<string> texts = [];
    readonly Dictionary<string, int> textIndexes = [];

    public void Add(PackagePicture picture) => pictures.Add(picture);

    public void Add(XElement component) => components.Add(component);

    /// <returns>The package file and its atlases.</returns>
    public (byte[] Description, List<(string File, Picture Picture)> Atlases) Write()
    {
        // Images and components share one dictionary in the loaded package, which throws on a
        // repeated name. A component without a name counts as "", so a second one is reported as
        // well.
        var names = pictures.Select(picture => picture.Name).Concat(components.Select(NameOf));
        if (names.GroupBy(name => name).FirstOrDefault(group => group.Count() > 1) is { } twice)
            throw new InvalidDataException($"The name \"{twice.Key}\" is used twice");
        var atlases = new List<(string File, Picture Picture)>();
        using var items = new MemoryStream();
        using var writer = new BinaryWriter(items);
        var (pages, positions) = Arrange();
        for (int i = 0; i < pages.Count; i++)
        {
            string name = $"atlas{i}";
            atlases.Add((name + ".png", pages[i]));
            // The size is in units: at 2 pixels per unit, a page 1024 pixels wide is stored as
            // 512. UIPackage divides the width of the loaded texture by this to get its scale.
            WriteHeader(writer, PackageItemType.Atlas, name, new Vector2(pages[i].Width, pages[i].Height) / pixelsPerUnit);
            writer.Write(name + ".png");
        }
        foreach (var (picture, page, position) in positions)
            WriteImage(writer, picture, $"atlas{page}", position / pixelsPerUnit);
        foreach (var component in components)
            WriteComponent(writer, component);

        // Only now does the table contain the texts of all components, so it can be written in
        // front of the items.
        using var package = new MemoryStream();
        using var header = new BinaryWriter(package);
        header.Write(PackageReader.Magic);
        header.Write(PackageReader.Version);
        header.Write(packageName);
        header.Write7BitEncodedInt(texts.Count);
        texts.ForEach(header.Write);
        // Each component yields exactly one item, whether it is a clip or not, so the sum matches
        // what was written above.
        header.Write7BitEncodedInt(pages.Count + positions.Count + components.Count);
        writer.Flush();
        items.WriteTo(package);
        return (package.ToArray(), atlases);
    }

    static string NameOf(XElement component) => (string?)component.Attribute("name") ?? "";

    static void WriteHeader(BinaryWriter writer, PackageItemType type, string name, Vector2 size)
    {
        writer.Write((byte)type);
        writer.Write(name);
        writer.Write(size.X);
        writer.Write(size.Y);
    }

    /// <summary>
    /// ReadImage expects the same order of fields. The position is that of the image itself,
    /// without its border.
    /// </summary>
    void WriteImage(BinaryWriter writer, PackagePicture picture, string atlas, Vector2 position)
    {
        var size = new Vector2(picture.Pixels.Width, picture.Pixels.Height) / pixelsPerUnit;
        WriteHeader(writer, PackageItemType.Image, picture.Name, size);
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
        writer.Write(position.X);
        writer.Write(position.Y);
    }

    void WriteComponent(BinaryWriter writer, XElement component)
    {
        var node = UINode.From(component);
        if (node.Name == "clip")
        {
            // A clip takes its size from its first image. The other names must exist as well,
            // because the reader throws on a name it can't find.
            string[] frames = node.List("frames");
            var first = pictures.Find(picture => picture.Name == frames[0])
                ?? throw new InvalidDataException($"There is no image \"{frames[0]}\"");
            var size = new Vector2(first.Pixels.Width, first.Pixels.Height) / pixelsPerUnit;
            WriteHeader(writer, PackageItemType.MovieClip, node.Text("name"), size);
            writer.Write(node.Number("time", 0.1f));
            writer.Write7BitEncodedInt(frames.Length);
            Array.ForEach(frames, writer.Write);
            return;
        }
        // The nodes are written separately first, since their length must stand in front of them.
        using var packed = new MemoryStream();
        using var nodes = new BinaryWriter(packed);
        WriteNode(nodes, node);
        nodes.Flush();
        WriteHeader(writer, PackageItemType.Component, node.Text("name"), node.Point("size"));
        writer.Write7BitEncodedInt((int)packed.Length);
        writer.Write(packed.ToArray());
    }

    /// <summary>
    /// Writes a node before its children, with each count before its elements. With an empty table,
    /// an element "a" with x="1" and an empty child "b" becomes 0 1 1 2 1 3 0 0, where a, x, 1 and
    /// b have the indexes 0 to 3.
    /// </summary>
    void WriteNode(BinaryWriter writer, UINode node)
    {
        writer.Write7BitEncodedInt(GetTextIndex(node.Name));
        writer.Write7BitEncodedInt(node.Attributes.Count);
        foreach (var (key, value) in node.Attributes)
        {
            writer.Write7BitEncodedInt(GetTextIndex(key));
            writer.Write7BitEncodedInt(GetTextIndex(value));
        }
        writer.Write7BitEncodedInt(node.Children.Count);
        foreach (var child in node.Children)
            WriteNode(writer, child);
    }

    int GetTextIndex(string text)
    {
        if (!textIndexes.TryGetValue(text, out int index))
        {
            textIndexes[text] = index = texts.Count;
            texts.Add(text);
        }
        return index;
    }

    /// <summary>Distributes the images over atlases, starting with the highest image.</summary>
    (List<Picture> Pages, List<(PackagePicture Picture, int Page, Vector2 Position)> Positions) Arrange()
    {
        var positions = new List<(PackagePicture, int, Vector2)>();
        var sheets = new List<SheetLayout>();
        // An image 1100 pixels wide makes every page 1108 wide. DefaultIfEmpty supplies 0 for a
        // package without images, where Max would throw.
        int width = Math.Max(AtlasWidth, pictures.Select(picture => picture.Pixels.Width + BorderSize * 2).DefaultIfEmpty().Max());
        // Names decide between equal heights, so the layout doesn't depend on the order in which
        // images were added.
        var highestFirst = pictures.OrderByDescending(picture => picture.Pixels.Height)
            .ThenBy(picture => picture.Name, StringComparer.Ordinal);
        foreach (var picture in highestFirst)
        {
            var (fullWidth, fullHeight) = (picture.Pixels.Width + BorderSize * 2, picture.Pixels.Height + BorderSize * 2);
            // At a height of 4000, an image of 100 pixels needs 108 more, which exceeds 4096 and
            // starts a new page. An image that is too high by itself still gets a page, which then
            // exceeds the maximum.
            if (sheets.Count == 0 || sheets[^1].Height + fullHeight > MaxAtlasHeight)
                sheets.Add(new SheetLayout(width));
            var (x, y) = sheets[^1].Take(fullWidth, fullHeight);
            positions.Add((picture, sheets.Count - 1, new Vector2(x + BorderSize, y + BorderSize)));
        }
        // The pixels are allocated after all images are placed, because the heights are final only
        // then. A pixel takes 4 bytes.
        var pages = sheets.Select(sheet => new Picture(width, sheet.Height, new byte[width * sheet.Height * 4])).ToList();
        foreach (var (picture, page, position) in positions)
            Copy(picture.Pixels, pages[page], (int)position.X, (int)position.Y);
        return (pages, positions);
    }

    /// <summary>
    /// Runs over the image and its border, and clamps the source coordinates to repeat the edge.
    /// For a width of 10, x goes from -4 to 13: -4 to -1 read column 0, and 10 to 13 read column 9.
    /// The arguments left and top must be at least BorderSize, or the border would leave the page.
    /// </summary>
    static void Copy(Picture from, Picture to, int left, int top)
    {
        for (int y = -BorderSize; y < from.Height + BorderSize; y++)
        {
            int row = Math.Clamp(y, 0, from.Height - 1) * from.Width;
            for (int x = -BorderSize; x < from.Width + BorderSize; x++)
            {
                int source = (row + Math.Clamp(x, 0, from.Width - 1)) * 4;
                from.Pixels.AsSpan(source, 4).CopyTo(to.Pixels.AsSpan(((top + y) * to.Width + left + x) * 4));
            }
        }
    }
}
