using System.Text.Json.Nodes;

namespace Packer.Steps;

/// <summary>Copies the data of the simulated platform.</summary>
public sealed class Platform : Step
{
    const string File = "platform.json";

    public override IEnumerable<Job> Find(SourceFolder content) => content.In(File).Select(file => new Job(file.Path, [file], output =>
    {
        file.Read<JsonObject>(); // throws an error if the JSON is invalid
        output.AddFile(File, file.Bytes);
    }));
}
