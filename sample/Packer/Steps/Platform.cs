using System.Text.Json.Nodes;

namespace Packer.Steps;

/// <summary>What the platform of the player's machine says, which the client reads as it is.</summary>
public sealed class Platform : Step
{
    const string File = "platform.json";

    public override IEnumerable<Job> Find(SourceFolder content) => content.In(File).Select(file => new Job(file.Path, [file], output =>
    {
        file.Read<JsonObject>();
        output.AddFile(File, file.Bytes);
    }));
}
