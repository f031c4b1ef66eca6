using System.Collections;
using System.IO.Compression;
using Engine.Assets;
using Game;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using PallixResource;
using Packer.Rules;
using Packer.Tables;

namespace Packer.Steps;

/// <summary>
/// Packs the config tables. Each file in "tables" contains the rows of the table of the same name. Other rows come from the rules.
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
        var files = content.In(Folder, ".tsv").ToDictionary(file => Path.GetFileNameWithoutExtension(file.Path));
        SourceFile[] rules = [.. content.In(RuleFolder.Folder, ".json")];
        SourceFile[] languages = [.. content.In("language/", ".json")];
        string[] tablesWithRules = rules.Length > 0 ? [.. RuleTables.All.Keys] : [];
        string[] tables = [.. files.Keys.Union(tablesWithRules).Union(languages.Length > 0 ? [nameof(Restext)] : [])];
        foreach (string table in tables)
        {
            var file = files.GetValueOrDefault(table);
            SourceFile[] more = tablesWithRules.Contains(table) ? rules : table == nameof(Restext) ? languages : [];
            yield return new Job(table, file == null ? more : [file, .. more], output => Pack(table, file, more, output));
        }
        if (tables.Length > 0)
            yield return new Job("tables without rows", [.. files.Values, .. rules], output => PackEmpty(lists.Keys.Except(tables), output));
    }

    /// <param name="file">Null if all rows come from the rules.</param>
    /// <param name="more">The rules or texts that the table contains, too.</param>
    static void Pack(string table, SourceFile? file, SourceFile[] more, JobOutput output)
    {
        if (!lists.TryGetValue(table, out var list))
            throw file!.Error($"There is no table {table}");
        var message = file == null ? list.Parser.ParseFrom(ByteString.Empty) : new TableText(file, list).Read();
        if (more.Length > 0)
        {
            AddRules((IList)list.Fields.InFieldNumberOrder()[0].Accessor.GetValue(message),
                table == nameof(Restext) ? NumberedTexts(more) : RuleTables.All[table](new RuleFolder(more)), file);
        }
        var packed = new MemoryStream();
        using (var stream = new ZLibStream(packed, CompressionLevel.SmallestSize))
            message.WriteTo(stream);
        Add(list.Name, packed.ToArray(), output);
    }

    /// <summary>Adds rows from the rules. If the file has a row with the same id, it has other columns of it.</summary>
    static void AddRules(IList rows, IEnumerable<IMessage> rules, SourceFile? file)
    {
        var own = rows.Cast<IMessage>().ToDictionary(TableText.KeyOf);
        rows.Clear();
        foreach (var rule in rules)
        {
            if (own.Remove(TableText.KeyOf(rule), out var row))
            {
                if (TableText.ColumnsOf(row).Intersect(TableText.ColumnsOf(rule)).FirstOrDefault() is { } column)
                    throw file!.Error($"{column} is defined by the rules, not here", 1);
                rule.MergeFrom(row.ToByteString());
            }
            rows.Add(rule);
        }
        foreach (var row in own.Values)
            rows.Add(row);
    }

    /// <summary>The texts with a number as their key, for scripts that read them from the table.</summary>
    static IEnumerable<Restext> NumberedTexts(SourceFile[] languages)
    {
        var (english, chinese) = (Read("english"), Read("chinese_s"));
        foreach (var (key, text) in english)
        {
            string translation = chinese.GetValueOrDefault(key, "");
            if (int.TryParse(key, out int id))
                yield return new Restext { ID = id, English = text, Chinese = translation, ChineseExam = translation };
        }

        Dictionary<string, string> Read(string language) =>
            languages.First(file => Path.GetFileNameWithoutExtension(file.Path) == language).Read<Dictionary<string, string>>();
    }

    static void PackEmpty(IEnumerable<string> tables, JobOutput output)
    {
        foreach (string table in tables)
            Add(lists[table].Name, [], output);
    }

    static void Add(string name, byte[] content, JobOutput output) =>
        output.AddAsset($"{Target}{name}.bytes", AssetKind.Data, TableCipher.New().Encrypte(content));
}
