using System.Collections;
using System.Globalization;
using System.Reflection;
using System.Xml;
using Engine;

namespace GKMap;

/// <summary>Marks a property as a column of the spreadsheet.</summary>
/// <param name="description">Shown above the column.</param>
[AttributeUsage(AttributeTargets.Property)]
public sealed class ExcelCheckAttribute(string description = "") : SelectablePropAttribute(description)
{
    public string Description { get; set; } = description;

    /// <summary>An example value, shown above the column.</summary>
    public object? ValueDefault { get; set; }

    /// <summary>From 0. Without an index, the column follows that of the previous property.</summary>
    public int ColumnIndex { get; set; } = -1;

    /// <summary>At most one property of a class can be the key.</summary>
    public bool IsKey { get; set; }
}

/// <summary>A record that is written in a single cell.</summary>
public interface IExcelConverter
{
    string GetValue();

    /// <summary>Values that are missing in the text stay unchanged.</summary>
    void SetValue(string text);
}

/// <summary>
/// Writes records to a spreadsheet and reads them. Five rows describe the columns, and each further row is a record.
/// </summary>
public sealed class ExcelHelper(string filename)
{
    const int HeadCount = 5;
    const string NoColumns = "未找到Excel标签对应属性！"; // the class has no property for a column

    /// <summary>The last error. Empty if there was none.</summary>
    public string ErrorMsg { get; private set; } = "";

    /// <summary>Whether lists and dictionaries are written without their outer braces.</summary>
    public bool Omit { get; set; }

    /// <param name="records">Must be of the same class.</param>
    public bool SetData(IReadOnlyList<object> records)
    {
        if (records.Count == 0)
            return Fail("传入数据集为空！"); // there are no records
        var columns = records[0].GetType().GetProperties()
            .Select(property => (Property: property, Mark: property.GetCustomAttribute<ExcelCheckAttribute>()!))
            .Where(column => column.Mark != null).ToList();
        if (columns.Count == 0)
            return Fail(NoColumns);
        if (!AssignColumns(columns.ConvertAll(column => column.Mark)))
            return false;
        int width = columns.Max(column => column.Mark.ColumnIndex) + 1;

        // When the sheet is read, the first row names the properties. The next four are for authors.
        List<IEnumerable<string>> rows =
        [
            Row((property, _) => property.Name),
            Row((property, _) => property.Name),
            Row((property, _) => property.PropertyType.Name),
            Row((_, mark) => TextOf(mark.ValueDefault)),
            Row((_, mark) => mark.Description),
            .. records.Select(record => Row((property, _) => CellOf(property.GetValue(record)))),
        ];
        try
        {
            SafeFile.Write(filename, Workbook.Write(rows));
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or ArgumentException)
        {
            return Fail(e.Message);
        }

        string[] Row(Func<PropertyInfo, ExcelCheckAttribute, string> text)
        {
            string[] cells = new string[width];
            Array.Fill(cells, "");
            foreach (var (property, mark) in columns)
                cells[mark.ColumnIndex] = text(property, mark);
            return cells;
        }
    }

    /// <returns>
    /// A record for each row that isn't empty. Null if the file is missing, damaged or has none of the class's columns.
    /// </returns>
    public List<object>? GetData(Type type)
    {
        if (!File.Exists(filename))
        {
            Fail("Excel表未找到！"); // there is no such file
            return null;
        }
        try
        {
            using var file = File.OpenRead(filename);
            var rows = Workbook.Read(file);
            var properties = rows.GetValueOrDefault(0, []).ToDictionary(cell => cell.Key, cell => type.GetProperty(cell.Value));
            if (properties.Values.All(property => property == null))
            {
                Fail(NoColumns);
                return null;
            }
            return [.. rows.Where(row => row.Key >= HeadCount && row.Value.Values.Any(text => text.Length > 0))
                .Select(row => Read(row.Value))];

            object Read(Dictionary<int, string> cells)
            {
                object record = Activator.CreateInstance(type)!;
                foreach (var (column, text) in cells)
                {
                    if (text.Length > 0 && properties.GetValueOrDefault(column) is { CanWrite: true } property)
                        property.SetValue(record, FromCell(text, property.PropertyType));
                }
                return record;
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or InvalidDataException or XmlException)
        {
            Fail(e.Message);
            return null;
        }
    }

    /// <summary>Assigns the next free column to marks without an index.</summary>
    bool AssignColumns(List<ExcelCheckAttribute> marks)
    {
        if (marks.Count(mark => mark.IsKey) > 1)
            return Fail("存在重复Key！"); // more than one key
        var taken = new HashSet<int>();
        int next = 0;
        foreach (var mark in marks)
        {
            if (mark.ColumnIndex == -1)
                mark.ColumnIndex = next;
            if (mark.ColumnIndex < 0 || !taken.Add(mark.ColumnIndex))
                return Fail("存在重复列！"); // two properties have the same column
            next = Math.Max(next, mark.ColumnIndex + 1);
        }
        return true;
    }

    string CellOf(object? value) => Omit && value is (IList or IDictionary) ? TextOf(value)[1..^1] : TextOf(value);

    object FromCell(string text, Type type) =>
        ValueOf(Omit && (type.IsAssignableTo(typeof(IList)) || type.IsAssignableTo(typeof(IDictionary))) ? $"{{{text}}}" : text, type);

    string TextOf(object? value)
    {
        switch (value)
        {
            case null or IConvertible:
                return Convert.ToString(value, CultureInfo.InvariantCulture) ?? "";
            case IExcelConverter record:
                return $"{{{record.GetValue()}}}";
            case IDictionary entries:
                return $"{{{string.Join(',', entries.Keys.Cast<object>().Select(key => $"{{{TextOf(key)},{TextOf(entries[key])}}}"))}}}";
            case IList list:
                return $"{{{string.Join(',', list.Cast<object?>().Select(TextOf))}}}";
            default:
                Fail("存在未继承接口的引用类型成员！"); // the class doesn't implement IExcelConverter
                return "{}";
        }
    }

    static object ValueOf(string text, Type type)
    {
        if (IsPlain(type))
            return PlainValueOf(text, type);
        object instance = Activator.CreateInstance(type)!;
        string inner = WithoutBraces(text);
        if (instance is IExcelConverter record)
            record.SetValue(inner);
        else if (instance is IDictionary entries)
        {
            var (keys, values) = (type.GetGenericArguments()[0], type.GetGenericArguments()[1]);
            foreach (string pair in SplitGroups(inner).Select(WithoutBraces))
            {
                string key = IsPlain(keys) ? pair.Split(',')[0] : SplitGroups(pair).FirstOrDefault("");
                entries[ValueOf(key, keys)] = ValueOf(pair[Math.Min(key.Length + 1, pair.Length)..], values);
            }
        }
        else if (instance is IList list && inner.Length > 0)
        {
            var element = type.GetGenericArguments()[0];
            foreach (string part in IsPlain(element) ? [.. inner.Split(',')] : SplitGroups(inner))
                list.Add(ValueOf(part, element));
        }
        return instance;
    }

    /// <summary>Whether values of a type are written without braces, such as strings and numbers.</summary>
    static bool IsPlain(Type type) => type.IsAssignableTo(typeof(IConvertible));

    /// <summary>Authors type these texts, so invalid values only cause a warning. They count as 0 or false.</summary>
    static object PlainValueOf(string text, Type type)
    {
        if (type == typeof(bool))
            return text == "1" || text.Equals("true", StringComparison.OrdinalIgnoreCase);
        if (type.IsEnum && Enum.TryParse(type, text, ignoreCase: true, out object? value))
            return value;
        if (type == typeof(int)
            && int.TryParse(text, NumberStyles.Integer | NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out int number))
            return number;
        try
        {
            return Convert.ChangeType(text, type, CultureInfo.InvariantCulture);
        }
        catch (Exception e) when (e is FormatException or OverflowException or InvalidCastException)
        {
            Log.Warning($"\"{text}\" in a spreadsheet isn't a valid {type.Name}, so it counts as {Activator.CreateInstance(type)}");
            return Activator.CreateInstance(type)!;
        }
    }

    static string WithoutBraces(string text) => text.Trim() is ['{', .. var inner, '}'] ? inner : text;

    /// <summary>Splits a text into its outermost groups in braces.</summary>
    static List<string> SplitGroups(string text)
    {
        var found = new List<string>();
        int depth = 0, start = 0;
        for (int i = 0; i < text.Length; i++)
        {
            if (text[i] == '{' && depth++ == 0)
                start = i;
            else if (text[i] == '}' && depth > 0 && --depth == 0)
                found.Add(text[start..(i + 1)]);
        }
        return found;
    }

    bool Fail(string why)
    {
        ErrorMsg = why;
        return false;
    }
}
