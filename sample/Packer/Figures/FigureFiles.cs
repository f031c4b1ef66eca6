using System.Numerics;
using Engine.Assets;

namespace Packer.Figures;

/// <summary>Writes the client's files for a figure: its animations, and builds, which contain the images of its symbols.</summary>
/// <param name="palette">The colours of all drawings.</param>
sealed class FigureFiles(Figure figure, SourceFile palette)
{
    const string Material = "atlas-0";
    const int AnimationVersion = 2;
    const int BuildVersion = 5;
    const float FrameRate = 30;

    /// <summary>Two opposite corners are enough for a rectangle.</summary>
    const int VerticesPerImage = 2;

    /// <summary>
    /// The scale from drawings to the client's files. 87 units of a drawing are one unit of the world. The client divides the
    /// numbers in files by 100, and shows figures at a scale of 0.6.
    /// </summary>
    const float Scale = 100 / 87f / 0.6f;

    /// <summary>
    /// The directions for which a view is used, one bit each. Directions to the left are mirrored. A view for a single
    /// direction replaces one of the three usual views there.
    /// </summary>
    static readonly Dictionary<string, byte> facings = new()
    {
        ["side"] = 0b0000_0101,
        ["up"] = 0b0011_0010,
        ["down"] = 0b1100_1000,
        ["left"] = 0b0000_0100,
        ["upright"] = 0b0001_0000,
        ["upleft"] = 0b0010_0000,
        ["downright"] = 0b0100_0000,
        ["downleft"] = 0b1000_0000,
    };

    /// <summary>Writes the animations and the figure's default look.</summary>
    public void WriteFigure(JobOutput output)
    {
        output.AddFile($"animFile/{figure.Name}/anim.bytes", Animations());
        WriteBuild(output, new SvgArt(palette, figure.Colors), figure.Name, DefaultLook());
    }

    /// <summary>
    /// Writes each piece of clothing as a build whose symbols replace those of the figure. Figures that can be dressed also get
    /// a base build in which the colours can be chosen.
    /// </summary>
    public void WriteWardrobe(JobOutput output)
    {
        var art = new SvgArt(palette, figure.WardrobeColors);
        if (figure.Variants.Any())
            WriteBuild(output, art, figure.Name + "_nude", DefaultLook());
        foreach (var variant in figure.Variants)
        {
            var symbols = variant.Select(symbol => (symbol, $"{symbol}-{variant.Key}"));
            WriteBuild(output, art, $"{figure.Name}_{variant.Key}", symbols);
        }
    }

    /// <summary>Returns each symbol with its default drawing.</summary>
    IEnumerable<(string Symbol, string Drawing)> DefaultLook() => figure.Symbols
        .Select(symbol => (symbol, Look: figure.Wear.GetValueOrDefault(symbol, "")))
        .Where(worn => worn.Look != "none")
        .Select(worn => (worn.symbol, worn.Look == "" ? worn.symbol : $"{worn.symbol}-{worn.Look}"));

    byte[] Animations()
    {
        using var writer = new NamedWriter("ANIM");
        writer.Write(AnimationVersion);

        // The total numbers of elements and frames, which the client doesn't need.
        writer.Write(0);
        writer.Write(0);
        writer.Write(figure.Motions.Count * figure.UsedViews.Count);
        foreach (var (name, motion) in figure.Motions)
        {
            foreach (string view in figure.UsedViews)
            {
                writer.Write(motion.Loop ? name + "_loop" : name);
                writer.Write(figure.UsedViews.Count == 1 ? byte.MaxValue : Facings(view));
                writer.WriteHash(figure.Bank);
                writer.Write(FrameRate);
                writer.Write(motion.Frames);
                for (int frame = 0; frame < motion.Frames; frame++)
                    WriteFrame(writer, new FigurePose(figure, motion, view, frame));
            }
        }
        return writer.Finish();
    }

    /// <summary>Returns the directions for which a view is used, without those that have a view of their own.</summary>
    byte Facings(string view) => figure.UsedViews
        .Where(other => other != view && (facings[other] & facings[view]) == facings[other])
        .Aggregate(facings[view], (remaining, other) => (byte)(remaining & ~facings[other]));

    void WriteFrame(NamedWriter writer, FigurePose pose)
    {
        // A bounding box, which the client doesn't use.
        writer.Write(0f, 0, 0, 0);
        var shown = pose.Parts.Where(part => pose.Of(part).Picture != "none").Reverse().ToArray();
        writer.Write(shown.Length);
        foreach (var part in shown)
        {
            var placed = pose.Of(part);
            int expression = Array.IndexOf(figure.Expressions(part.Drawing), placed.Picture) + 1;
            writer.WriteHash(part.Drawing);
            writer.Write(expression * Figure.Views.Length + Figure.Views.IndexOf(pose.View));
            writer.WriteHash(part.Part);

            // The client ignores the last of the seven numbers.
            var matrix = placed.Matrix * Matrix3x2.CreateScale(Scale);
            writer.Write(matrix.M11, matrix.M12, matrix.M21, matrix.M22, matrix.M31, matrix.M32, 0);
        }
    }

    /// <param name="symbols">The symbols, each with the name of its drawings.</param>
    void WriteBuild(JobOutput output, SvgArt art, string name, IEnumerable<(string Symbol, string Drawing)> symbols)
    {
        var pictures = symbols.Select(symbol => (symbol.Symbol, Frames: Frames(symbol.Symbol, symbol.Drawing)))
            .Where(symbol => symbol.Frames.Count > 0).ToArray();
        var sheet = new SymbolSheet(art, figure.Near);
        foreach (var (_, frames) in pictures)
            frames.ForEach(frame => sheet.Add(frame.Drawing));
        sheet.Arrange();
        output.AddAsset($"tex/{name}/{Material}.png", AssetKind.Picture, sheet.ToAsset());
        output.AddAsset($"tex_low/{name}/{Material}.png", AssetKind.Picture, sheet.ToAsset(size: 0.5f));
        output.AddFile($"animFile/{name}/build.bytes", Build(name, pictures, sheet));
    }

    /// <summary>
    /// Returns a symbol's images: all views of its drawing, then all views of each expression. If the same drawing is used for several
    /// frames in a row, it is stored once.
    /// </summary>
    List<(int First, int Count, SourceFile Drawing)> Frames(string symbol, string drawing)
    {
        var frames = new List<(int First, int Count, SourceFile Drawing)>();
        int index = 0;
        foreach (string look in figure.Expressions(symbol).Select(expression => $"{symbol}-{expression}").Prepend(drawing))
        {
            foreach (string view in Figure.Views)
            {
                var found = figure.Drawing(look, view) ?? figure.Drawing(drawing, view);
                var last = frames.LastOrDefault();
                if (found != null && last.Drawing == found && last.First + last.Count == index)
                    frames[^1] = last with { Count = last.Count + 1 };
                else if (found != null)
                    frames.Add((index, 1, found));
                index++;
            }
        }
        return frames;
    }

    static byte[] Build(
        string name, (string Symbol, List<(int First, int Count, SourceFile Drawing)> Frames)[] symbols, SymbolSheet sheet)
    {
        using var writer = new NamedWriter("BILD");
        writer.Write(BuildVersion);
        writer.Write(symbols.Length);
        writer.Write(0); // the total number of images, which the client doesn't need
        writer.Write(name);
        writer.Write(1); // the number of textures
        writer.Write(Material + ".tex");
        int vertices = 0;
        foreach (var (symbol, frames) in symbols)
        {
            writer.WriteHash(symbol);
            writer.Write(frames.Count);
            foreach (var (first, count, drawing) in frames)
            {
                var box = sheet.Find(drawing).Box;
                writer.Write(first);
                writer.Write(count);
                writer.Write(box.Left, box.Top, box.Width, box.Height);
                writer.Write(vertices);
                writer.Write(VerticesPerImage);
                vertices += VerticesPerImage;
            }
        }
        writer.Write(vertices);
        foreach (var (_, _, drawing) in symbols.SelectMany(symbol => symbol.Frames))
        {
            var (box, texture) = sheet.Find(drawing);
            writer.Write(box.Left, box.Top, 0, texture.Left, texture.Top, 0);
            writer.Write(box.Right, box.Bottom, 0, texture.Right, texture.Bottom, 0);
        }
        return writer.Finish();
    }
}
