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

    public static byte[] Animations(string bank, uint version, params (string, int)[] played) => Write("ANIM", version, file =>
    {
        file.Write(0u);
        file.Write(120u);
        if (version >= 3)
            file.Write(0u);
        file.Write((uint)(played.Length * sides.Length));
        foreach (var (animation, frames) in played)
        {
            foreach (var (facings, head) in sides)
            {
                Text(file, animation);
                if (version >= 2)
                    file.Write(facings);
                file.Write(Hash(bank));
                file.Write(24.5f);
                file.Write(frames);
                for (int frame = 0; frame < frames; frame++)
                    Frame(file, version, frame, head);
            }
        }
        Names(file, bank, "head", "body");
    });

    public static byte[] Build(string name, uint version = 5) => Write("BILD", version, file =>
    {
        file.Write(2u);
        file.Write(0u);
        Text(file, name);
        file.Write(1u);
        Text(file, "atlas-0.tex");
        file.Write(Hash("body"));
        file.Write(1u);
        SymbolFrame(file, version, first: 0, vertex: 0);
        file.Write(Hash("head"));
        file.Write(3u);
        for (uint i = 0; i < 3; i++)
            SymbolFrame(file, version, first: i, vertex: 2 + 2 * i);
        file.Write(8);
        for (int i = 0; i < 4; i++)
        {
            float half = i == 0 ? 60 : 50;
            Numbers(file, -half, i == 0 ? -150 : -100, 0, i * 0.25f, 1, 0);
            Numbers(file, half, 0, 0, (i + 1) * 0.25f, 0, 0);
        }
        if (version <= 4)
            file.Write(0u);
        Names(file, "head", "body");
    });

    static void Frame(BinaryWriter file, uint version, int frame, uint head)
    {
        Numbers(file, 0, 0, 0, 0);
        if (version >= 3)
        {
            file.Write(1u);
            file.Write(7u);
        }
        file.Write(2u);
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
        file.Write(1u);
        if (version >= 4)
            Numbers(file, 0, 0, 0, 0);
        file.Write(vertex);
        file.Write(2u);
        if (version <= 4)
            file.Write(0ul);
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
