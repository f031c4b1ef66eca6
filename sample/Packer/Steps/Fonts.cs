namespace Packer.Steps;

/// <summary>
/// Copies the folder "fonts" with its licences. The game brings its own fonts, so that texts look the same on every computer.
/// </summary>
sealed class Fonts : Step
{
    const string Folder = "fonts/";

    public override IEnumerable<Job> Find(SourceFolder content) => content.In(Folder).Select(file =>
        new Job(file.Path, [file], output => output.AddFile(file.Path, file.Bytes)));
}
