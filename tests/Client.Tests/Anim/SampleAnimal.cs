using System.Text;

namespace Game.Tests;

/// <summary>
/// Creates the files of a small creature with a head and a body. It idles for 12 frames and runs for 8, with images from the
/// side, the back and the front.
/// </summary>
static class SampleAnimal
{
    /// <summary>The directions in which each image of the head is shown, as bits, and the index of the image.</summary>
    static readonly (byte Facings, uint Head)[] sides = [(0b0000_0101, 1), (0b0011_0010, 2), (0b1100_1000, 0)];

    public static byte[] Animations(string name, uint version = 2) =>
        Animations(name, version, ("idle_loop", 12), ("run", 8));

    public static byte[] Animations(string bank, uint version, params (string, int)[] animations) => Write("ANIM", version, file =>
    {
        file.Write(0u); // the total number of elements, which the client ignores
        file.Write(120u); // the total number of frames, which the client doesn't check
        if (version >= 3)
            file.Write(0u); // ignored
        file.Write((uint)(animations.Length * sides.Length));
        foreach (var (animation, frames) in animations)
        {
            foreach (var (facings, head) in sides)
            {
                Text(file, animation);
                if (version >= 2)
                    file.Write(facings);
                file.Write(Hash(bank));
                file.Write(24.5f); // frames per second
                file.Write(frames);
                for (int frame = 0; frame < frames; frame++)
                    Frame(file, version, frame, head);
            }
        }
        Names(file, bank, "head", "body");
    });

    public static byte[] Build(string name, uint version = 5) => Write("BILD", version, file =>
    {
        file.Write(2u); // the number of symbols
        file.Write(0u); // the total number of images, which the client ignores
        Text(file, name);
        file.Write(1u); // the number of textures
        Text(file, "atlas-0.tex");
        file.Write(Hash("body"));
        file.Write(1u); // the number of images
        SymbolFrame(file, version, first: 0, vertex: 0);
        file.Write(Hash("head"));
        file.Write(3u); // the number of images
        for (uint i = 0; i < 3; i++)
            SymbolFrame(file, version, first: i, vertex: 2 + 2 * i);
        file.Write(8); // the number of vertices
        for (int i = 0; i < 4; i++)
        {
            // Two opposite corners of an image, each with its position and its place in the texture.
            float half = i == 0 ? 60 : 50;
            Numbers(file, -half, i == 0 ? -150 : -100, 0, i * 0.25f, 1, 0);
            Numbers(file, half, 0, 0, (i + 1) * 0.25f, 0, 0);
        }
        if (version <= 4)
            file.Write(0u); // the length of an unused list
        Names(file, "head", "body");
    });

    static void Frame(BinaryWriter file, uint version, int frame, uint head)
    {
        Numbers(file, 0, 0, 0, 0); // the bounding box, which the client ignores
        if (version >= 3)
        {
            // A list with one value, which the client ignores.
            file.Write(1u);
            file.Write(7u);
        }
        file.Write(2u); // the number of elements
        Element(file, "head", head, frame, -130);
        Element(file, "body", 0, 0, 0);
    }

    static void Element(BinaryWriter file, string symbol, uint picture, float x, float y)
    {
        file.Write(Hash(symbol));
        file.Write(picture);
        file.Write(Hash(symbol + "_layer"));
        Numbers(file, 1, 0, 0, 1, x, y, 0);
    }

    static void SymbolFrame(BinaryWriter file, uint version, uint first, uint vertex)
    {
        file.Write(first);
        file.Write(1u); // the number of frames that show this image
        if (version >= 4)
            Numbers(file, 0, 0, 0, 0); // the bounding box, which the client ignores
        file.Write(vertex);
        file.Write(2u); // the number of vertices
        if (version <= 4)
            file.Write(0ul); // ignored
    }

    static byte[] Write(string signature, uint version, Action<BinaryWriter> content)
    {
        var bytes = new MemoryStream();
        using var file = new BinaryWriter(bytes);
        file.Write(Encoding.ASCII.GetBytes(signature));
        file.Write(version);
        content(file);
        return bytes.ToArray();
    }

    static void Names(BinaryWriter file, params string[] names)
    {
        file.Write(names.Length);
        foreach (string name in names)
        {
            file.Write(Hash(name));
            Text(file, name);
        }
    }

    static void Numbers(BinaryWriter file, params float[] numbers) => Array.ForEach(numbers, file.Write);

    static void Text(BinaryWriter file, string text)
    {
        file.Write(text.Length);
        file.Write(Encoding.ASCII.GetBytes(text));
    }

    static uint Hash(string name) => name.Aggregate(0u, static (hash, letter) => hash * 65599 + letter);
}
