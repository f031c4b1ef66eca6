using System.IO.Compression;
using Engine.Assets;
using Game;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using PallixResource;
using Packer.Tables;

namespace Packer.Steps;

/// <summary>
/// Packs the files in "tables". Each file contains the rows of the config table of the same name. Tables without a file are empty.
/// </summary>
public sealed class Tables : Step
{
    const string Folder = "tables/";
    const string Target = "Common/1001/Config/";

    /// <summary>The list message for each type of row. In the schema, it follows the row's message.</summary>
    static readonly Dictionary<string, MessageDescriptor> lists = PallixResourceReflection.Descriptor.MessageTypes.Chunk(2)
        .ToDictionary(pair => pair[0].Name, pair => pair[1]);

    public override IEnumerable<Job> Find(SourceFolder content)
    {
        SourceFile[] files = [.. content.In(Folder, ".tsv")];
        SourceFile[] languages = [.. content.In("language/", ".json")];
        foreach (var file in files)
        {
            SourceFile[] texts = TableOf(file) == nameof(Restext) ? languages : [];
            yield return new Job(file.Path, [file, .. texts], output => Pack(file, texts, output));
        }
        var emptyTables = lists.Keys.Except(files.Select(TableOf));
        if (files.Length > 0)
            yield return new Job("tables without rows", files, output => PackEmpty(emptyTables, output));
    }

    static string TableOf(SourceFile file) => Path.GetFileNameWithoutExtension(file.Path);

    static void Pack(SourceFile file, SourceFile[] texts, JobOutput output)
    {
        if (!lists.TryGetValue(TableOf(file), out var list))
            throw file.Error($"There is no table {TableOf(file)}");
        var rows = new TableText(file, list).Read();
        foreach (var language in texts)
            AddTexts((RestextList)rows, language);
        var packed = new MemoryStream();
        using (var stream = new ZLibStream(packed, CompressionLevel.SmallestSize))
            rows.WriteTo(stream);
        Add(list.Name, packed.ToArray(), output);
    }

    /// <summary>Other servers and scripts read the texts from this table, which has columns for some languages.</summary>
    static void AddTexts(RestextList rows, SourceFile language)
    {
        var texts = language.Read<Dictionary<string, string>>();
        foreach (var row in rows.List)
        {
            if (!texts.TryGetValue($"{row.ID}", out string? text))
                continue;
            if (language.Path.EndsWith("/english.json"))
                row.English = text;
            else if (language.Path.EndsWith("/chinese_s.json"))
                row.Chinese = row.ChineseExam = text;
        }
    }

    static void PackEmpty(IEnumerable<string> tables, JobOutput output)
    {
        foreach (string table in tables)
            Add(lists[table].Name, [], output);
    }

    static void Add(string name, byte[] content, JobOutput output) =>
        output.AddAsset($"{Target}{name}.bytes", AssetKind.Data, TableCipher.New().Encrypte(content));
}
