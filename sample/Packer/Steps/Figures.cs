using Packer.Figures;

namespace Packer.Steps;

/// <summary>
/// Packs all figures, which are folders of "art" with a "figure.json": drawings of symbols, and their parts and animations. See
/// <see cref="FigureText"/>.
/// </summary>
sealed class Figures : Step
{
    public override IEnumerable<Job> Find(SourceFolder content)
    {
        var palette = SvgArt.FindPalette(content);
        foreach (var (description, files) in Figure.FindAll(content))
        {
            yield return new Job(description.Path, [.. files, palette], output =>
            {
                var figure = Figure.Read(files);
                var writer = new FigureFiles(figure, palette);
                writer.WriteFigure(output);
                writer.WriteWardrobe(output);
            });
        }
    }
}
