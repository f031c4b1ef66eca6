namespace Packer.Steps;

/// <summary>Copies the launcher's files to the top folder.</summary>
sealed class Launcher : Step
{
    const string Folder = "launcher/";

    public override IEnumerable<Job> Find(SourceFolder content) => content.In(Folder).Select(file =>
        new Job(file.Path, [file], output => output.AddFile(file.Path[Folder.Length..], file.Bytes)));
}
