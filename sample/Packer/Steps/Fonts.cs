namespace Packer.Steps;

/// <summary>The folder "fonts" goes along as it is, with the licences: letters look the same on every machine.</summary>
sealed class Fonts : Step
{
    const string Folder = "fonts/";

    public override IEnumerable<Job> Find(SourceFolder content) => content.In(Folder).Select(file =>
        new Job(file.Path, [file], output => output.AddFile(file.Path, file.Bytes)));
}
