namespace Packer.Steps;

/// <summary>What the launcher shows before there is a game: "launcher" goes along as it is, without that folder's name.</summary>
sealed class Launcher : Step
{
    const string Folder = "launcher/";

    public override IEnumerable<Job> Find(SourceFolder content) => content.In(Folder).Select(file =>
        new Job(file.Path, [file], output => output.AddFile(file.Path[Folder.Length..], file.Bytes)));
}
