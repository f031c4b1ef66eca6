using System.Text;
using System.Text.Json;
using Engine;

namespace Packer.Rules;

/// <summary>
/// The files in "rules": the rules of the game, which the servers read, too. Each file has a rule for each name, such as "axe" in
/// "items.json". Other rules refer to it by this name.
/// </summary>
sealed class RuleFolder
{
    public const string Folder = "rules/";

    static readonly JsonSerializerOptions options = new(Json.Options)
    {
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase, RespectRequiredConstructorParameters = true, AllowDuplicateProperties = false,
    };

    /// <summary>
    /// The files to which a field refers, or the field of a file. It contains one name, several names, or names with amounts.
    /// </summary>
    static readonly Dictionary<string, string[]> references = new()
    {
        ["after"] = ["quests"],
        ["buff"] = ["buffs"],
        ["by"] = ["creatures.kinds", "questplaces"],
        ["cooks"] = ["items"],
        ["drops"] = ["items"],
        ["first"] = ["items"],
        ["frozen"] = ["structures"],
        ["gathered"] = ["resources"],
        ["gifts"] = ["items"],
        ["gives"] = ["items"],
        ["goals"] = ["goals"],
        ["good"] = ["items"],
        ["goods"] = ["items"],
        ["grows"] = ["structures"],
        ["holds"] = ["items"],
        ["house"] = ["structures"],
        ["in"] = ["structures"],
        ["is"] = ["structures", "creatures.kinds"],
        ["kind"] = ["creatures.kinds"],
        ["leaves"] = ["resources"],
        ["lords"] = ["dungeonrules.lords"],
        ["needs"] = ["items"],
        ["next"] = ["structures"],
        ["price"] = ["items"],
        ["prizes"] = ["items"],
        ["shoots"] = ["items"],
        ["skill"] = ["skills"],
        ["to"] = ["creatures.kinds"],
        ["wares"] = ["items"],
        ["what"] = ["items", "structures", "creatures.kinds", "questplaces"],
        ["wishes"] = ["items"],
    };

    readonly Dictionary<string, SourceFile> files;
    readonly Dictionary<string, List<Name>> names;

    /// <exception cref="SourceException">A rule refers to something that doesn't exist.</exception>
    public RuleFolder(IEnumerable<SourceFile> files)
    {
        this.files = files.ToDictionary(file => Path.GetFileNameWithoutExtension(file.Path));
        names = this.files.ToDictionary(file => file.Key, file => FindNames(file.Value));
        foreach (var (file, found) in names)
        {
            foreach (var name in found)
            {
                if (references.TryGetValue(name.Field, out string[]? targets) && !targets.Any(target => IsIn(target, name.Text)))
                    throw this.files[file].Error($"\"{name.Text}\" isn't in {string.Join(" or ", targets)}", name.Line);
            }
        }
    }

    public T Read<T>(string file)
    {
        try
        {
            return JsonSerializer.Deserialize<T>(files[file].Text, options)!;
        }
        catch (JsonException e)
        {
            throw files[file].Error(e.Message, (int)(e.LineNumber ?? 0) + 1);
        }
    }

    /// <summary>Returns an error to throw.</summary>
    /// <param name="rule">The name of the wrong rule.</param>
    public SourceException Error(string file, string rule, string message) => files[file].Error(message, LineOf(file, rule));

    /// <param name="target">As in <see cref="references"/>.</param>
    bool IsIn(string target, string name) => target.Split('.') is [var file, .. var field]
        && names.GetValueOrDefault(file, []).Exists(other => other.Text == name && other.Field == string.Join("", field));

    public bool Exists(string file, string rule) => LineOf(file, rule) > 0;

    /// <returns>0 if there is no such rule.</returns>
    int LineOf(string file, string rule) => names[file].Find(name => name.Field == "" && name.Text == rule)?.Line ?? 0;

    /// <summary>Finds all texts that are the name of a field or the value of one.</summary>
    static List<Name> FindNames(SourceFile file)
    {
        byte[] text = Encoding.UTF8.GetBytes(file.Text);
        var reader = new Utf8JsonReader(text, new JsonReaderOptions
        {
            AllowTrailingCommas = options.AllowTrailingCommas, CommentHandling = options.ReadCommentHandling,
        });
        var found = new List<Name>();
        var (line, position, field) = (1, 0, "");

        // The fields of the current object or list and of all around it.
        var parents = new Stack<string>();
        try
        {
            while (reader.Read())
            {
                int start = (int)reader.TokenStartIndex;
                line += text.AsSpan(position..start).Count((byte)'\n');
                position = start;
                switch (reader.TokenType)
                {
                    case JsonTokenType.StartObject or JsonTokenType.StartArray:
                        parents.Push(field);
                        break;
                    case JsonTokenType.EndObject or JsonTokenType.EndArray:
                        field = parents.Pop();
                        break;
                    case JsonTokenType.PropertyName:
                        field = reader.GetString()!;
                        found.Add(new Name(parents.Peek(), field, line));
                        break;
                    case JsonTokenType.String:
                        found.Add(new Name(field, reader.GetString()!, line));
                        break;
                    case JsonTokenType.Number when references.ContainsKey(parents.Peek()) && reader.GetDouble() <= 0:
                        throw file.Error($"The amount of \"{field}\" must be more than 0", line);
                }
            }
        }
        catch (JsonException e)
        {
            throw file.Error(e.Message, (int)(e.LineNumber ?? 0) + 1);
        }
        return found;
    }

    /// <param name="Field">The field that contains it; empty for the name of a rule.</param>
    sealed record Name(string Field, string Text, int Line);
}
