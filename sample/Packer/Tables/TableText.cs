using System.Collections;
using System.Globalization;
using Google.Protobuf;
using Google.Protobuf.Reflection;

namespace Packer.Tables;

/// <summary>
/// The contents of a table file: a line with the names of columns, then a line for each row, with tabs between cells. Missing
/// cells are 0 or an empty text, and "\n" starts a new line in a text.
/// </summary>
sealed class TableText(SourceFile file, MessageDescriptor list)
{
    static readonly string[] keyNames = ["ID", "Id", "id"];

    readonly FieldDescriptor rows = list.Fields.InFieldNumberOrder()[0];
    readonly Dictionary<object, int> linesOfKeys = [];

    /// <summary>The value by which clients find a row; the row itself if its table has no column for that.</summary>
    public static object KeyOf(IMessage row) => KeyColumn(row)?.Accessor.GetValue(row) ?? row;

    /// <summary>The names of columns that aren't empty, without the key.</summary>
    public static IEnumerable<string> ColumnsOf(IMessage row)
    {
        var empty = row.Descriptor.Parser.ParseFrom(ByteString.Empty);
        return row.Descriptor.Fields.InFieldNumberOrder()
            .Where(column => column != KeyColumn(row) && !Equals(column.Accessor.GetValue(row), column.Accessor.GetValue(empty)))
            .Select(column => column.Name);
    }

    /// <summary>Returns the list message with all rows.</summary>
    public IMessage Read()
    {
        string[] lines = file.Text.ReplaceLineEndings("\n").Split('\n');
        var columns = ReadColumns(lines[0]);
        var message = list.Parser.ParseFrom(ByteString.Empty);
        var target = (IList)rows.Accessor.GetValue(message);
        for (int i = 1; i < lines.Length; i++)
        {
            if (lines[i] != "")
                target.Add(ReadRow(columns, lines[i].Split('\t'), i + 1));
        }
        return message;
    }

    static FieldDescriptor? KeyColumn(IMessage row) =>
        keyNames.Select(row.Descriptor.FindFieldByName).FirstOrDefault(column => column != null);

    FieldDescriptor[] ReadColumns(string line)
    {
        string[] names = line.Split('\t');
        if (names.GroupBy(name => name).FirstOrDefault(same => same.Count() > 1) is { } twice)
            throw file.Error($"The column {twice.Key} appears twice", 1);
        return [.. names.Select(name => rows.MessageType.FindFieldByName(name) ??
            throw file.Error($"\"{name}\" isn't a column of {rows.MessageType.Name}; it has {Columns()}", 1))];
    }

    string Columns() => string.Join(", ", rows.MessageType.Fields.InFieldNumberOrder().Select(column => column.Name));

    IMessage ReadRow(FieldDescriptor[] columns, string[] cells, int line)
    {
        if (cells.Length > columns.Length)
            throw file.Error($"This row has {cells.Length} cells, but there are {columns.Length} columns", line);
        var row = rows.MessageType.Parser.ParseFrom(ByteString.Empty);
        for (int i = 0; i < cells.Length; i++)
        {
            if (cells[i] != "")
                columns[i].Accessor.SetValue(row, ReadCell(columns[i], cells[i], line));
        }
        CheckKey(row, line);
        return row;
    }

    object ReadCell(FieldDescriptor column, string cell, int line)
    {
        var culture = CultureInfo.InvariantCulture;
        switch (column.FieldType)
        {
            case FieldType.Int32 when int.TryParse(cell, NumberStyles.AllowLeadingSign, culture, out int number):
                return number;
            case FieldType.Int64 when long.TryParse(cell, NumberStyles.AllowLeadingSign, culture, out long number):
                return number;
            case FieldType.Float when float.TryParse(cell, NumberStyles.Float, culture, out float number):
                return number;
            case FieldType.String:
                return cell.Replace("\\n", "\n");
            default:
                string kind = column.FieldType == FieldType.Float ? "number" : "whole number";
                throw file.Error($"\"{cell}\" in {column.Name} isn't a {kind}", line);
        }
    }

    /// <summary>The client would only find one of two rows with the same key.</summary>
    void CheckKey(IMessage row, int line)
    {
        if (KeyColumn(row) is { } key && !linesOfKeys.TryAdd(KeyOf(row), line))
            throw file.Error($"The {key.Name} {KeyOf(row)} is also in line {linesOfKeys[KeyOf(row)]}", line);
    }
}
