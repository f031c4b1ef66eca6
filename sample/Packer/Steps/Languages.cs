using System.Text;
using Engine.Assets;

namespace Packer.Steps;

/// <summary>
/// Packs the texts of each language, for example "language/english.json". All languages have the same keys.
/// "language/german.xml" contains shorter texts for single places in windows.
/// </summary>
public sealed class Languages : Step
{
    const string Folder = "language/";
    const string Extension = ".json";
    const string PlacesExtension = ".xml";
    const string Original = Folder + "english" + Extension;

    public override IEnumerable<Job> Find(SourceFolder content)
    {
        var files = content.In(Folder, Extension).ToArray();
        var original = Array.Find(files, file => file.Path == Original);
        foreach (var file in files)
            yield return new Job(file.Path, [file, original ?? file], output => Pack(file, original ?? file, output));
        foreach (var file in content.In(Folder, PlacesExtension))
            yield return new Job(file.Path, [file], output => PackPlaces(file, output));
    }

    static void Pack(SourceFile file, SourceFile original, JobOutput output)
    {
        var texts = file.Read<Dictionary<string, string>>();
        var expected = original.Read<Dictionary<string, string>>();
        if (expected.Keys.Except(texts.Keys).FirstOrDefault() is { } missing)
            throw original.Error($"{Path.GetFileName(file.Path)} doesn't have the text \"{missing}\"", $"\"{missing}\":");
        if (texts.Keys.Except(expected.Keys).FirstOrDefault() is { } unknown)
            throw file.Error($"{Path.GetFileName(original.Path)} doesn't have the text \"{unknown}\"", $"\"{unknown}\":");
        string language = file.Path[Folder.Length..^Extension.Length];
        output.AddAsset($"Language/1000/{language}.txt", AssetKind.Data, Write(language, texts));
    }

    static void PackPlaces(SourceFile file, JobOutput output)
    {
        file.ReadXml();
        output.AddAsset("Language/1000/" + file.Path[Folder.Length..], AssetKind.Data, file.Bytes);
    }

    /// <summary>Writes nine lines of header, then a key, a number, a text and two empty lines for each text.</summary>
    static string Write(string language, Dictionary<string, string> texts)
    {
        var file = new StringBuilder(language);
        file.Insert(file.Length, "\r\n", 9);
        int number = 0;
        foreach (var (key, text) in texts)
        {
            // Empty lines would end the text. The replacement runs twice, because the first one skips every second match.
            string lines = text.Replace("\n\n", "\n \n").Replace("\n\n", "\n \n").ReplaceLineEndings("\r\n");
            file.Append($"key \"{key}\"\r\n{++number}\r\ntext \"{lines}\"\r\n\r\n\r\n");
        }
        return file.ToString();
    }
}
