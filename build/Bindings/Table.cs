using System.Text.RegularExpressions;

namespace Bindings;

/// <summary>A config table, as its schema describes it.</summary>
/// <param name="Row">The name of its row message.</param>
/// <param name="Key">What its rows are found by, an expression; without an id column it is their number.</param>
sealed partial record Table(string Row, string Key)
{
    public string List => Row + "List";

    public string Lookup => Row + "ListImp";

    /// <summary>The tables of a schema. Each has two messages: one for a row, and after it one for the list of all.</summary>
    public static Table[] FindAll(string schema)
    {
        var messages = Message().Matches(schema).ToArray();
        var rows = messages.Where((_, place) => place % 2 == 0).ToArray();
        var lists = messages.Where((_, place) => place % 2 == 1);
        var tables = rows.Select(row => new Table(row.Groups["name"].Value, KeyOf(row.Groups["fields"].Value))).ToArray();
        if (!tables.Select(table => table.List).SequenceEqual(lists.Select(list => list.Groups["name"].Value)))
            throw new FormatException("the schema's messages are no pairs of a row and its list");
        return tables;
    }

    static string KeyOf(string fields) => IdColumn().Match(fields) switch
    {
        { Success: false } => "number",
        var id when id.Groups["type"].Value == "string" => "row." + Property(id),
        var id => "(long)row." + Property(id),
    };

    static string Property(Match column) => column.Groups["name"].Value == "ID" ? "ID" : "Id";

    [GeneratedRegex(@"^message (?<name>\w+) \{(?<fields>[^}]*)\}", RegexOptions.Multiline)]
    private static partial Regex Message();

    [GeneratedRegex(@"^\s*(?<type>\w+) (?<name>ID|Id|id) = ", RegexOptions.Multiline)]
    private static partial Regex IdColumn();
}
