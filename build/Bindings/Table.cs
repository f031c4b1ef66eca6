using Google.Protobuf.Reflection;

namespace Bindings;

/// <summary>A config table.</summary>
/// <param name="Row">The name of its row message.</param>
/// <param name="Key">The C# expression for the key of a row. If there is no id column, the key is the row number.</param>
sealed record Table(string Row, string Key)
{
    public string List => Row + "List";

    public string Lookup => Row + "ListImp";

    /// <summary>Reads the tables of a schema. Each has two messages: one for a row, followed by one for the list of rows.</summary>
    public static Table[] FindAll(FileDescriptor schema) => [.. schema.MessageTypes.Chunk(2).Select(Read)];

    static Table Read(MessageDescriptor[] pair)
    {
        var table = new Table(pair[0].Name, KeyOf(pair[0]));
        if (pair is not [_, var list] || list.Name != table.List)
            throw new FormatException($"{table.Row} isn't followed by its list");
        return table;
    }

    static string KeyOf(MessageDescriptor row) =>
        row.Fields.InDeclarationOrder().FirstOrDefault(column => column.Name is "ID" or "Id" or "id") switch
        {
            null => "number",
            { FieldType: FieldType.String } id => "row." + id.PropertyName,
            var id => "(long)row." + id.PropertyName,
        };
}
