using Packer.Figures;

namespace Packer.Steps;

/// <summary>
/// Packs all figures. Each is a folder in "art" with drawings and a "figure.json", which describes the parts and animations: see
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
