using Packer.Figures;

namespace Packer.Steps;

/// <summary>
/// Each folder of "art" with a "figure.json" is a creature, a person or a set of things: drawings of symbols, which that file
/// puts together and moves (see <see cref="FigureText"/>).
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
                var made = new FigureFiles(figure, palette);
                made.WriteFigure(output);
                made.WriteWardrobe(output);
            });
        }
    }
}
